import type { Page } from 'playwright-core';

// Fingers on the map in front. Places are points of the map, as [longitude, latitude].

export type Point = [longitude: number, latitude: number];
type Spot = { x: number; y: number; id?: number };
type MapElement = HTMLElement & {
  map: {
    project(point: Point): Spot;
    getZoom(): number;
    isMoving(): boolean;
    loaded(): boolean;
    jumpTo(camera: { center: Point; zoom: number }): void;
    once(event: 'idle', hear: () => void): void;
    queryRenderedFeatures(spot: Spot | undefined, of: { layers: string[] }): { properties: object }[];
  };
};

const MAP = '.maplibregl-map:visible';

/** The map in front, once it is drawn and at rest. */
async function mapAtRest(page: Page) {
  const map = page.locator(MAP).last();
  await map.waitFor();
  const handle = (await map.elementHandle())!;
  await page.waitForFunction((element) => {
    const { map: drawn } = element as MapElement;
    return drawn.loaded() && !drawn.isMoving();
  }, handle);
  return map;
}

/** Where a point of the map is on the page. */
export async function spotOf(page: Page, point: Point): Promise<Spot> {
  const map = await mapAtRest(page);
  return map.evaluate((element, at) => {
    const { left, top } = element.getBoundingClientRect();
    const { x, y } = (element as MapElement).map.project(at);
    return { x: left + x, y: top + y };
  }, point);
}

export const zoomOf = async (page: Page) =>
  (await mapAtRest(page)).evaluate((element) => (element as MapElement).map.getZoom());

/** Moves the map there and waits until all is drawn. */
export const lookAt = async (page: Page, center: Point, zoom: number) =>
  (await mapAtRest(page)).evaluate(
    (element, camera) =>
      new Promise<void>((drawn) => {
        const { map } = element as MapElement;
        map.once('idle', drawn);
        map.jumpTo(camera);
      }),
    { center, zoom },
  );

/** What a layer draws, on the whole screen or at a point. */
export const drawnBy = async (page: Page, layer: string, at?: Point) =>
  (await mapAtRest(page)).evaluate(
    (element, [name, point]) => {
      const { map } = element as MapElement;
      const spot = point && map.project(point);
      return map.queryRenderedFeatures(spot, { layers: [name] }).map(({ properties }) => properties);
    },
    [layer, at] as const,
  );

/** The colour that is drawn at a point, as red, green and blue. */
export const colourAt = async (page: Page, point: Point) =>
  (await mapAtRest(page)).evaluate((element, at) => {
    const { map } = element as MapElement;
    const { x, y } = map.project(at);
    const drawn = element.querySelector('canvas')!;
    const pixel = Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('2d')!;
    const scale = drawn.width / drawn.clientWidth;
    pixel.drawImage(drawn, -Math.floor(x * scale), -Math.floor(y * scale));
    return [...pixel.getImageData(0, 0, 1, 1).data.slice(0, 3)];
  }, point);

/** The map takes two taps near each other within so many ms for a double tap, by which it zooms in. */
const DOUBLE = 500;
let lastTap = 0;

/** A short tap. */
export async function touchAt(page: Page, point: Point) {
  await page.waitForTimeout(Math.max(0, lastTap + DOUBLE - Date.now()));
  const { x, y } = await spotOf(page, point);
  await page.touchscreen.tap(x, y);
  lastTap = Date.now();
}

async function fingers(page: Page) {
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Spot[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  return { touch, session };
}

/** A finger goes down at one point and is lifted at another. Playwright's own touches don't drag. */
export async function dragFrom(page: Page, from: Point, to: Point) {
  const start = await spotOf(page, from);
  const end = await spotOf(page, to);
  const { touch, session } = await fingers(page);
  await touch('touchStart', start);
  const STEPS = 6;
  for (let step = 1; step <= STEPS; step++) {
    const part = step / STEPS;
    await touch('touchMove', { x: start.x + (end.x - start.x) * part, y: start.y + (end.y - start.y) * part });
    await page.waitForTimeout(20);
  }
  await touch('touchEnd');
  await session.detach();
}

/** Two fingers go down around a point, and each that many pixels away from it, which zooms in. */
export async function pinch(page: Page, around: Point, px: number) {
  const { x, y } = await spotOf(page, around);
  const { touch, session } = await fingers(page);
  const two = (away: number) => [
    { x: x - away, y, id: 0 },
    { x: x + away, y, id: 1 },
  ];
  await touch('touchStart', two(30)[0]!);
  await touch('touchStart', ...two(30));
  for (let away = 0; away < px; away += 10) {
    await touch('touchMove', ...two(30 + away));
    await page.waitForTimeout(20);
  }
  await touch('touchEnd', two(30 + px)[1]!);
  await touch('touchEnd');
  await session.detach();
}
