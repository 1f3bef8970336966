import { onApple } from '@/lib/weighing/onApple';
import { isScaleModel } from '@/lib/weighing/scales/scaleWords';

/** How tag readers of each make are paired. One works as a keyboard, so the phone's own settings do it, not the app. */

export const MAKES = [
  { key: 'trutest', label: 'Tru-Test / Datamars' },
  { key: 'shearwell', label: 'Shearwell' },
  { key: 'allflex', label: 'Allflex' },
  { key: 'other', label: 'Something else' },
] as const;
export type Make = (typeof MAKES)[number]['key'];

/** What to set on the wand itself. Shearwell's have no keyboard mode. */
const ON_THE_WAND: Record<Exclude<Make, 'shearwell'>, readonly string[]> = {
  trutest: [
    'On the wand: Settings → Bluetooth → Advanced → Connect mode → HID.',
    'Bluetooth on (Settings → Bluetooth → On), so the Bluetooth light shows.',
  ],
  allflex: [
    'On the wand: set the Bluetooth profile to HID (keyboard) — Allflex call it HID mode in the reader settings.',
  ],
  other: ['On the wand: look in its Bluetooth settings for "HID" or "Keyboard" mode and turn it on.'],
};

export const pairingSteps = (make: keyof typeof ON_THE_WAND) => [
  ...ON_THE_WAND[make],
  onApple()
    ? 'On the iPhone: Settings → Bluetooth, and tap the wand when it appears under Other Devices.'
    : 'In Settings → Bluetooth: pair a new device, and tap the wand when it appears.',
  'Back here, tap Connect at the top and read a tag.',
];

export const keyboardNote = () =>
  onApple()
    ? 'While the wand is connected, the iPhone treats it as a keyboard and may hide its own. Turn the wand off, or its Bluetooth, to get the iPhone keyboard back.'
    : 'While the wand is connected, the phone treats it as a keyboard and may hide its own. Turn the wand off, or its Bluetooth, to get the phone’s keyboard back.';

/** What to look at when no read came through. */
export const nothingCameChecks = () => [
  'Is the wand in keyboard mode? (HID — the steps for your wand are below.)',
  onApple()
    ? 'iPhone Settings → Bluetooth: does the wand say Connected? If it’s not listed, tap it under Other Devices.'
    : 'Settings → Bluetooth: does the wand say Connected? If it’s not listed, pair it as a new device.',
  'Is it still connected to another phone or a computer? It can only talk to one — forget it there.',
  "A Shearwell stick reader can't connect yet — the setup steps below say what to do instead.",
];

export const notPairedLine = (name: string) =>
  `“${name}” is nearby but not paired yet — pair it in ${onApple() ? 'iPhone Settings' : 'Settings'} → Bluetooth.`;

// The short ones begin a word: else Reid's, Lawrence's and April's phones were readers.
const READER =
  /xrs|tru-?test|datamars|allflex|shearwell|sdl|gallagher|hr\d|agrident|stick|rfid|(?<![a-z])(eid|awr|apr(?!i))/i;
const OTHER_STICK = /\btv\b|streaming|joystick/i;

/** Whether a Bluetooth name is a tag reader's. The same makers' weigh scales aren't paired. */
export const isReader = (name: string) => READER.test(name) && !OTHER_STICK.test(name) && !isScaleModel(name);
