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
import { inRounds, isWithin, median, type Measured } from './measure';

const FIELDS = 250;
/** How many times slower than this computer the phone is. */
const SLOWED = 4;
const RUNS = 9;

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

const compared = (name: string, against: string, most: number, measure: () => Promise<[number[], number[]]>) =>
  inRounds(3, async (): Promise<Measured> => {
    const [took, other] = (await measure()).map(median) as [number, number];
    return { name, took, against, other, most, within: isWithin(took, other, most) };
  });

const measureOpening = (page: Page) =>
  compared(`The map of ${FIELDS} fields`, 'a bare map', 2, async () => {
    const times: [number[], number[]] = [[], []];
    for (let run = 0; run < RUNS; run++)
      for (const [i, screen] of ['/map', '/bare-map'].entries()) {
        times[i]!.push(await page.evaluate(opening, screen));
        await page.goBack();
        await page.waitForTimeout(500);
      }
    return times;
  });

/** One redraw after another, as a corner goes from side to side under a finger, and as many plain ones. */
const measureDrag = (page: Page, corner: Point) =>
  compared('A corner dragged there, a redraw', 'a plain one', 1.5, async () => {
    const { x, y } = await spotOf(page, corner);
    const session = await page.context().newCDPSession(page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints });
    const untilDrawn = (count: number) => page.waitForFunction((least) => redrawn.length >= least, count);
    await page.evaluate(watchDraft);
    await touch('touchStart', { x, y });
    for (let run = 1; run <= RUNS; run++) {
      await touch('touchMove', { x: x + (run % 2) * 20, y });
      await untilDrawn(run);
    }
    await touch('touchEnd');
    const dragged = await page.evaluate(() => redrawn.splice(0));
    for (let run = 1; run <= RUNS; run++) {
      await page.evaluate(() => redrawPlainly());
      await untilDrawn(run);
    }
    return [dragged, await page.evaluate(() => redrawn)];
  });

/** The farm's map on a slow phone. */
export async function benchMap(): Promise<Measured[]> {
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
