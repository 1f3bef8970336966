import { fmtDate, toIsoDay } from '@/lib/base/format';
import { Told } from '@/lib/device/dialogs';
import { save } from '@/lib/store/db';
import {
  addCropInput,
  getCropInput,
  INPUT_KINDS,
  tidyMapp,
  updateCropInput,
  type CropInputKind,
  type CropInputRecord,
} from '@/lib/store/land/cropInputs';

/** What the wizard for a seed, fertiliser or spray bought has been told, as typed. */
export type InputAnswers = { kind: CropInputKind | ''; purchasedAt: string } & Record<
  'product' | 'crop' | 'variety' | 'batch' | 'treatment' | 'analysis' | 'mapp' | 'actives' | 'quantity' | 'supplier',
  string
>;

const BLANK = {
  product: '',
  crop: '',
  variety: '',
  batch: '',
  treatment: '',
  analysis: '',
  mapp: '',
  actives: '',
  quantity: '',
  supplier: '',
};

export const newInput = (today: string, kind?: string): InputAnswers => ({
  ...BLANK,
  kind: INPUT_KINDS.find(({ key }) => key === kind)?.key ?? '',
  purchasedAt: today,
});

/** A record's answers; one without a day bought begins with today's. */
export const answersOf = (input: CropInputRecord, today: string): InputAnswers => ({
  ...(Object.fromEntries(
    Object.keys(BLANK).map((name) => [name, input[name as keyof typeof BLANK] ?? '']),
  ) as typeof BLANK),
  kind: input.kind,
  purchasedAt: toIsoDay(input.purchasedAt) ?? today,
});

export const saveInput = ({ kind, ...answers }: InputAnswers) => {
  if (!kind) throw new Error('An input has a kind');
  return addCropInput({ ...answers, kind, source: 'hand' });
};

export const INPUT_GONE = [
  'It’s gone',
  'Another phone took it off the record. Put it in anew if you did buy it.',
] as const;

/** Stores what was changed since the wizard opened with `was`, and leaves what another phone has put right meanwhile. */
export const changeInput = (inputId: string, was: InputAnswers, answers: InputAnswers) =>
  save(async (db) => {
    const stored = await getCropInput(inputId, db);
    if (!stored) throw new Told(...INPUT_GONE);
    const changed = Object.entries(answers).filter(([name, value]) => value !== was[name as keyof InputAnswers]);
    const now = { ...answersOf(stored, was.purchasedAt), ...Object.fromEntries(changed) };
    await updateCropInput(inputId, { ...now, kind: now.kind || stored.kind }, db);
  });

/** What the farmer checks before saving: what an assessor would miss is named. */
export function inputSummary(answers: InputAnswers) {
  const kind = INPUT_KINDS.find(({ key }) => key === answers.kind);
  const given = (name: keyof typeof BLANK) => answers[name].trim();
  const asked = (name: keyof typeof BLANK) => given(name) || 'Not said';
  const details = {
    seed: [
      ['Crop', given('crop')],
      ['Variety', asked('variety')],
      ['Lot number', asked('batch')],
      ['Dressing', asked('treatment')],
    ],
    fertiliser: [
      ['N-P-K', asked('analysis')],
      ['Batch', given('batch')],
    ],
    spray: [
      ['MAPP', tidyMapp(answers.mapp) ?? 'Not said'],
      ['Active', given('actives')],
      ['Batch', given('batch')],
    ],
  } as const;
  return [
    ['Bought', kind?.label],
    ['Name', given('product')],
    ...details[kind?.key ?? 'spray'],
    ['How much', asked('quantity')],
    ['Supplier', asked('supplier')],
    ['Date', fmtDate(answers.purchasedAt)],
  ] as const;
}
