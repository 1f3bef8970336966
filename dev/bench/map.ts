import type { Page } from 'playwright-core';
import { allScreensHere } from '@/dev/browser/app';
import { spotOf, type Point } from '@/dev/browser/mapTouch';
import { makeFarm } from '@/dev/farm';
import { openHost } from '@/dev/host/host';
import { serveHost } from '@/dev/host/server';
import { todayIso } from '@/lib/base/days';
import type { FieldRecord } from '@/lib/store/land/fields';
import { cornersOf, parseGeometry } from '@/lib/store/land/outlines';
import { benchPhone } from './app';
import { compare, SLOWED } from './measure';

const FIELDS = 250;

type Source = { setData(data: object): void; serialize(): { data: object } };
type Data = { sourceId?: string; tile?: object };
type BrowserMap = {
  getSource(id: string): Source | undefined;
  isSourceLoaded(id: string): boolean;
  once(event: 'render', hear: () => void): void;
  on(event: 'data', hear: (data: Data) => void): void;
};
declare global {
  var tavrelNotices: { press(notice: object): void };
  var redrawn: number[];
  var redrawPlainly: () => void;
}

/** In the page: opens a screen and gives the milliseconds until its map shows the fields. */
async function opening(screen: string) {
  const maps = () => [...document.querySelectorAll('.maplibregl-map')] as (Element & { map: BrowserMap })[];
  const before = maps();
  const start = performance.now();
  tavrelNotices.press({ data: { screen } });
  for (;;) {
    await new Promise(requestAnimationFrame);
    const map = maps().find((one) => !before.includes(one))?.map;
    if (!map?.getSource('fields') || !map.isSourceLoaded('fields')) continue;
    await new Promise<void>((drawn) => map.once('render', drawn));
    return performance.now() - start;
  }
}

/** In the page: notes how long each change of the draft takes to be drawn, whoever makes it. */
function watchDraft() {
  const [{ map }] = [...document.querySelectorAll('.maplibregl-map')].slice(-1) as [Element & { map: BrowserMap }];
  let since = 0;
  globalThis.redrawn = [];
  map.on('data', ({ sourceId, tile }) => {
    if (sourceId !== 'draft' || !tile || !since) return;
    const start = since;
    since = 0;
    map.once('render', () => redrawn.push(performance.now() - start));
  });
  addEventListener('touchmove', () => (since = performance.now()), { capture: true });
  globalThis.redrawPlainly = () => {
    const draft = map.getSource('draft')!;
    since = performance.now();
    draft.setData(structuredClone(draft.serialize().data));
  };
}

const measureOpening = (page: Page) => {
  const open = (screen: string) => async () => {
    const took = await page.evaluate(opening, screen);
    await page.goBack();
    await page.waitForTimeout(500);
    return took;
  };
  return compare(`the map of ${FIELDS} fields`, open('/map'), 2, open('/bare-map'), 'a bare map');
};

/** A corner goes from side to side under a finger; each redraw is compared with a plain one. */
async function measureDrag(page: Page, corner: Point) {
  const { x, y } = await spotOf(page, corner);
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  const redraw = (change: () => Promise<unknown>) => async () => {
    await change();
    await page.waitForFunction(() => redrawn.length);
    return page.evaluate(() => redrawn.pop()!);
  };
  let side = 0;
  const drag = redraw(() => touch('touchMove', { x: x + 20 * (side = 1 - side), y }));
  const plain = redraw(() => page.evaluate(() => redrawPlainly()));
  await page.evaluate(watchDraft);
  await touch('touchStart', { x, y });
  const measured = await compare('a redraw as a corner is dragged', drag, 2, plain, 'a plain one');
  await touch('touchEnd');
  return measured;
}

/** The farm's map on a slow phone. */
export async function benchMap() {
  const fields = makeFarm({ today: todayIso(), cattle: FIELDS * 10 }).fields as FieldRecord[];
  const host = await serveHost(openHost(':memory:', { testHerd: () => ({ fields }) }));
  const { phone, stop } = await benchPhone(host.url);
  const page = await phone.newPage();
  await page.goto('/');
  await page.getByText('Skip for now').click();
  await page.getByText('Your fields, who’s grazing where').waitFor();
  await page.locator('.maplibregl-canvas').waitFor();
  const session = await phone.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
  const opened = await measureOpening(page);

  const [field] = fields;
  await page.goto(`/field-draw?id=${field!.id}`);
  await allScreensHere(page);
  const dragged = await measureDrag(page, cornersOf(parseGeometry(field!)!)[0]!);
  await stop();
  await host.stop();
  return [opened, dragged];
}
