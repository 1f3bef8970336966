import { join } from 'node:path';
import { DatabaseSync } from '@photostructure/sqlite';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { SCREENS, withIds } from '@/dev/addresses';
import { openHost } from '@/dev/host/host';
import { serveHost, type Running } from '@/dev/host/server';
import { makeTestHerd } from '@/dev/host/testHerd';
import { otherFarm } from '@/dev/otherFarm';
import { startWeighHead } from '@/dev/scale/weighHead';
import { todayIso } from '@/lib/base/days';
import { cornersOf, parseGeometry } from '@/lib/store/land/outlines';
import { CATEGORIES } from '@/lib/today/noticeButtons';
import { onMap, type Os } from './native';
import { startPhone } from './phone';
import type { View } from './views';

/** Tries what only a phone can get wrong, on the bundle that `npm run build` left. */
export function tryPhone(os: Os) {
  const host = openHost(':memory:', { testHerd: () => makeTestHerd({ today: todayIso(), cattle: 20 }) });
  let running: Running;
  let phone: ReturnType<typeof startPhone>;
  const within = { timeout: 30_000 };
  const says = (words: string) => vi.waitFor(() => expect(phone.words().join('\n')).toContain(words), within);
  /** The screen reader says that next. */
  const hears = async (words: string) => {
    await vi.waitFor(() => expect(phone.said).not.toEqual([]), within);
    expect(phone.said.shift()).toBe(words);
  };
  const settles = () => vi.waitFor(() => expect(phone.sinceDrawn()).toBeGreaterThan(150), within);

  beforeAll(async () => {
    running = await serveHost(host);
    phone = startPhone(os, running.url);
    await says('Skip for now');
    await phone.press('Skip for now');
    await says('See all');
  });
  afterAll(async () => {
    phone.stop();
    await running.stop();
  });

  test('each category of notice has its buttons', () =>
    expect([...phone.categories.keys()].sort()).toEqual(Object.keys(CATEGORIES).sort()));

  test('an answer that is cut off half-way ends in time, and the next sync goes well', async () => {
    phone.open('your-data');
    await says('Sync now');
    phone.patience = 10_000;
    await phone.press('Sync now');
    await says('Done.'); // what is asked from here on has the short limit
    phone.cut = '"action":"pull"';
    await phone.press('Sync now');
    await says('No signal — will retry on the next save.');
    Object.assign(phone, { cut: '', patience: Infinity });
    await phone.press('Sync now');
    await says('Done.');
  });

  test('a wide page is printed on paper that lies on its side', async () => {
    phone.open('register');
    await says('entries');
    await phone.press('Print the register');
    await vi.waitFor(() => expect(phone.printed).toHaveLength(1), within);
    expect(phone.printed[0]).toMatchObject({ width: 842, height: 595, orientation: 'landscape' });
    phone.back();
  });

  test('a link that names something twice opens its screen', async () => {
    phone.open('new/treatment?product=Heptavac&product=Closamectin');
    await says('Step 1 of');
    phone.back();
  });

  test('Back leads one step back in a wizard, and out of it from the first', async () => {
    phone.open('new/birth');
    await says('Calf or lamb?');
    await phone.press('Next');
    await says('Heifer or bull?');
    await settles(); // the native side hears a moment later that the screen is held back
    phone.back();
    await says('Calf or lamb?');
    await settles();
    phone.back();
    await vi.waitFor(() => expect(phone.words()).not.toContain('Calf or lamb?'), within);
  });

  test.runIf(os === 'ios')(
    'VoiceOver says each question of a wizard, what is missing, and that it is saved',
    async () => {
      const { row } = host.db.prepare(`SELECT row FROM records WHERE tbl = 'animals' AND row LIKE '%"cow"%'`).get() as {
        row: string;
      };
      const next = async (question: string) => {
        await phone.press('Next');
        await hears(question);
        await settles();
      };
      phone.said.length = 0;
      phone.open('new/birth');
      await says('Calf or lamb?'); // VoiceOver reads a new screen by itself
      await settles();
      await next('Step 2 of 7\nHeifer or bull?');
      await next("Step 3 of 7\nMother's tag");
      await next("The dam's tag is needed.");
      await next("The dam's tag is needed."); // whoever didn't catch it presses again
      await phone.press('Type her number or scan her passport');
      await settles();
      phone.type("Dam's tag", JSON.parse(row).tag);
      await settles();
      await next("Step 4 of 7\nThe sire's breed?");
      await next("Step 5 of 7\nCalf's tag");
      await next('Step 6 of 7\nWhen was it born?');
      await next('Step 7 of 7\nCheck and save');
      await phone.press('Save — done');
      await hears('Saved');
      expect(phone.said).toEqual([]);
      await says('How did the calving go?');
      phone.back();
    },
  );

  test.runIf(os === 'ios')(
    'of a figure that changes VoiceOver says the last, and none of a screen that was left',
    async () => {
      phone.open('calculator');
      await says('Give');
      await settles();
      phone.said.length = 0;
      phone.type('Dose rate from the label, ml', '1');
      const weigh = (kilos: string) => phone.type("Animal's weight, kg", kilos);
      for (const typed of ['2', '28', '284']) weigh(typed);
      await hears('28.4 ml');
      weigh('300');
      phone.open('milk');
      await new Promise((said) => setTimeout(said, 1500));
      expect(phone.said).toEqual([]);
      phone.back();
      phone.back();
    },
  );

  test.runIf(os === 'android')('Android has what changes as a live view of its own', async () => {
    phone.open('new/birth');
    await says('Calf or lamb?');
    const holds = (view: View): boolean => view.props.text === 'Calf or lamb?' || view.children.some(holds);
    const isLive = (view: View) => view.props.accessibilityLiveRegion === 'polite' && holds(view);
    expect(phone.views().find(isLive)?.props).toMatchObject({ collapsable: false });
    phone.back();
  });

  test('a field’s corner goes with the finger on the map', async () => {
    const { row } = host.db.prepare(`SELECT row FROM records WHERE tbl = 'fields'`).get() as { row: string };
    const field = JSON.parse(row);
    phone.open(`field-draw?id=${field.id}`);
    await says('Drag a corner to fit');
    await settles();
    const size = () => phone.words().find((words) => words.startsWith('Drag a corner to fit'));
    const before = size();
    const [x, y] = onMap(cornersOf(parseGeometry(field)!)[0]!);
    await phone.drag(
      phone.views().findLast(({ name }) => name === 'RNMBXMapView')!,
      [x, y],
      [x + 20, y + 20],
    );
    await expect.poll(size, within).not.toBe(before);
  });

  test('a weigh scale is found over Bluetooth, read, and let go', async () => {
    phone.open('scales');
    await says('Find scales');
    await settles();
    await phone.press('Find scales');
    await says('Tru-Test S3');
    await settles();
    await phone.press('Tru-Test S3');
    await says('450 kg');
    await says('✓ Steady');
    await settles();
    await phone.press('Disconnect');
    await says('Connect to Tru-Test S3');
    phone.back();
  });

  test('a weigh head on Wi-Fi is read, and lost when its line breaks', async () => {
    const head = await startWeighHead();
    const file = new DatabaseSync(join(phone.home, 'tavrel.db'));
    const saved = JSON.stringify({ id: `wifi:127.0.0.1:${head.port}`, name: 'TW-3 (WiFi)' });
    file.prepare(`INSERT OR REPLACE INTO meta (key, value) VALUES ('scaleDevice', ?)`).run(saved);
    file.close();
    phone.open('scales');
    await says('Connect to TW-3 (WiFi)');
    await settles();
    await phone.press('Connect to TW-3 (WiFi)');
    head.putOn(452.5);
    await says('452.5 kg');
    head.breakLine();
    await says('Find scales');
    await head.stop();
    phone.back();
  });

  test('a voice note is recorded and sent, and one that another app cuts off is not', async () => {
    const sent = () => host.db.prepare(`SELECT content FROM files WHERE path LIKE '%.m4a'`).all();
    const hasRun = (time: string) => vi.waitFor(() => expect(phone.words()).toContain(time), within); // the chat says 10:01 too
    phone.open('support');
    await says('This goes straight to the two of us');
    await settles();
    await phone.press('Record a voice note');
    await hasRun('0:01');
    await phone.press('Send voice note');
    await expect.poll(sent, within).toHaveLength(1);
    await phone.press('Record a voice note');
    await hasRun('0:00');
    phone.toState('background');
    await vi.waitFor(() => expect(phone.words()).not.toContain('0:00'), within);
    phone.toState('active');
    expect(sent()).toHaveLength(1);
    phone.back();
  });

  test('the phone turns speech into words, and listens to nobody once the screen is left', async () => {
    const talk = async () => {
      phone.open('tovo');
      await says('What can I help with?');
      await settles();
      await phone.press('Talk to Tovo');
    };
    await talk();
    await expect.poll(() => phone.ear.state, within).toBe('beginning');
    phone.back();
    await expect.poll(() => phone.ear.state, within).toBe('off');
    await talk();
    await says('Move the heifers to the');
    const isRead = ({ props }: View) => props.accessibilityLabel === 'Listening' && props.accessible; // aloud, by an iPhone
    expect(phone.views().some(isRead)).toBe(true);
    phone.toState('background');
    const isTyped = ({ props }: View) => props.text === 'Move the heifers to the ley';
    await expect.poll(() => phone.views().some(isTyped), within).toBe(true);
    expect(phone.ear.state).toBe('off');
    phone.toState('active'); // Back would ask about those words, and leave whatever is open once that was answered
  });

  test('the screen reader says an answer in a chat once, and in the words on the screen', async () => {
    phone.open('tovo');
    await says('What can I help with?');
    await settles();
    phone.said.length = 0;
    await phone.press("What's in withdrawal right now?");
    await vi.waitFor(() => expect(phone.said).toHaveLength(1), within);
    await settles();
    expect(phone.said).toEqual([`Tovo\n${phone.words()[phone.words().lastIndexOf('Tovo') + 1]}`]);
    phone.back();
  });

  test('the keyboard takes the place of the phone’s own bar under what is typed', async () => {
    phone.open('support');
    await says('This goes straight to the two of us');
    const holds = ({ props, children }: View): boolean =>
      props.accessibilityLabel === 'Message Tavrel' || children.some(holds);
    const room = () =>
      phone.views().reduce((sum, view) => sum + (holds(view) ? Number(view.props.paddingBottom ?? 0) : 0), 0);
    await expect.poll(room, within).toBe(8 + 24);
    phone.keyboardAt(844 - 300);
    await expect.poll(room, within).toBe(8 + 300);
    phone.back();
  });

  test.runIf(os === 'android')('a photo that was taken while Android had ended the app is offered', async () => {
    phone.open('new/upload');
    await says('Use this photo');
    await settles();
    phone.back();
  });

  test.runIf(os === 'android')('Back from a list of work leaves nothing of it in the Livestock tab', async () => {
    phone.open('livestock?focus=passports');
    await says('Births to tell BCMS');
    await settles();
    phone.back();
    await vi.waitFor(() => expect(phone.words().join()).not.toContain('Births to tell BCMS'), within);
    await settles(); // the step back itself follows a moment later, and would take away what is opened meanwhile
  });

  test.runIf(os === 'android')('a staff phone shows the hours alone, whatever link is opened', async () => {
    const { workerCode } = otherFarm(host);
    phone.open('join-worker');
    await says('This phone runs a farm');
    await settles();
    phone.type('The code from your boss', workerCode);
    phone.type('Your name', 'Jo');
    await settles();
    await phone.press('Join the farm');
    await says('Nothing yet.');
    await new Promise((read) => setTimeout(read, 1500)); // what a dialog says of it
    for (const address of ['register', 'money', 'animal/x']) {
      phone.open(address);
      await settles();
      expect(phone.words()[0]).toBe('My hours');
      expect(phone.views().some(({ props }) => props.screenId)).toBe(false);
    }
    await phone.press('Leave this farm');
    await says('See all');
    phone.back();
    await settles();
    expect(phone.views().filter(({ props }) => props.screenId)).toHaveLength(1); // Home, with nothing behind it
  });

  test.runIf(os === 'android').each([
    ['bills-email', 'Connect Gmail', 'mail-connected?ok=1'],
    ['vat', 'Sign in to HMRC', 'hmrc-connected?ok=1'],
    ['income-tax', 'Your National Insurance number', 'hmrc-connected?ok=1'],
    ['ledgers', 'Connect Xero', 'ledger-connected?ok=1'],
  ])('the page on which to sign in leads back to /%s, from where it was opened', async (screen, words, back) => {
    const open = () => phone.views().filter(({ props }) => String(props.screenId).startsWith(`${screen}-`)).length;
    phone.open(screen);
    await says(words);
    await settles();
    phone.open(back);
    await settles();
    expect(open()).toBe(1);
    phone.back();
    await expect.poll(open, within).toBe(0);
  });

  test.each(SCREENS.map(({ address, route }) => [address, route]))('/%s opens', async (address, route) => {
    phone.open(withIds(host, address));
    const screen = route.replace(/^\(tabs\).*/, '(tabs)');
    const isOpen = () => phone.views().some(({ props }) => String(props.screenId).startsWith(`${screen}-`));
    await expect.poll(isOpen, within).toBe(true);
    await settles();
    expect({ errors: phone.errors.splice(0), faults: phone.faults() }).toEqual({ errors: [], faults: [] });
  });
}
