import { pack } from '@/lib/base/regions';
import { ask } from '@/lib/link/ask';
import { NotSent, Refused } from '@/lib/link/failures';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { getFilingManagedByUs } from '@/lib/store/herd/reports';
import { meta } from '@/lib/store/meta';

/**
 * What becomes of a recorded movement with the government's registers. Cattle are never filed from the phone: the service
 * host does it the next morning from the records, where it is the farm's agent. Tagged sheep are filed at once.
 */

export type Movement = {
  direction: 'on' | 'off';
  /** The place that the stock went to or came from, as the farmer wrote it. */
  otherHolding: string;
  date: string;
  species: AnimalSpecies;
  tags: readonly string[];
};

export type FilingResult = {
  status: 'filed' | 'not_ready' | 'failed';
  /** For the farmer. */
  message: string;
  /** The service host's references for sheep that were filed. */
  requestId?: string;
  trackingId?: string;
};

export type SubmitSheep = {
  ask: {
    action: 'lis_submit_movement';
    userHolding: string;
    sourceHolding: string;
    destinationHolding: string;
    transferDate: string;
    species: 'Sheep';
    tags: readonly string[];
  };
  reply: { ok?: boolean; requestId?: string; trackingId?: string };
};

const readCph = async () => (await meta('cph')).trim();

const lacking = (cph: string) => (cph ? [] : ['your CPH number (Farm settings)']);

/** Whether movements can be filed at all, and what the farmer has to add first. */
export async function filingReadiness() {
  const missing = lacking(await readCph());
  return { ready: !missing.length, missing };
}

/** Files a recorded movement, or says why that isn't done. The record itself stays as it is. */
export async function fileMovement(movement: Movement): Promise<FilingResult> {
  const { features, livestock } = pack();
  if (movement.species === 'cattle' && !features.appointAgent) {
    const { cattleRegister, reportDays } = livestock;
    const message = `Report it to ${cattleRegister} within ${reportDays} days. It's on Home until you mark it as filed.`;
    return { status: 'not_ready', message };
  }
  // Livestock Information keeps England's sheep alone.
  if (movement.species === 'sheep' && livestock.sheepRegister !== 'LIS')
    return { status: 'not_ready', message: `Report it to ${livestock.sheepRegister} the usual way.` };
  const cph = await readCph();
  const missing = lacking(cph);
  if (missing.length) return { status: 'not_ready', message: `Add ${missing.join(' and ')} before filing.` };
  if (movement.species === 'sheep') return fileSheep(movement, cph);
  return (await getFilingManagedByUs())
    ? {
        status: 'filed',
        message: 'Tavrel files this with BCMS for you — it goes first thing tomorrow morning. Nothing more to do.',
      }
    : {
        status: 'not_ready',
        message:
          "Cattle filing goes through BCMS, and our connection there isn't live yet. Your record is saved — report it the usual way for now.",
      };
}

async function fileSheep(movement: Movement, cph: string): Promise<FilingResult> {
  const { from, to } = holdings(movement, cph);
  try {
    const { ok, requestId, trackingId, error } = await ask<SubmitSheep>('/api/gov', {
      action: 'lis_submit_movement',
      userHolding: cph,
      sourceHolding: from,
      destinationHolding: to,
      transferDate: `${movement.date}T12:00:00Z`,
      species: 'Sheep',
      tags: movement.tags,
    });
    if (ok !== true) return notFiled(error);
    return { status: 'filed', message: 'Filed with Livestock Information.', requestId, trackingId };
  } catch (error) {
    if (error instanceof Refused) return notFiled(error.reply.error);
    const message =
      error instanceof NotSent
        ? "No signal. Your record is saved — file it when you're back in range."
        : 'No answer came back, so it may have been filed. Your record is saved — check with Livestock Information before you file it again.';
    return { status: 'failed', message };
  }
}

const notFiled = (why?: string): FilingResult => ({
  status: why?.includes("isn't switched on") ? 'not_ready' : 'failed',
  message: why || "Couldn't file it. Your record is saved — try again shortly.",
});

const holdings = ({ direction, otherHolding }: Movement, cph: string) =>
  direction === 'off' ? { from: cph, to: otherHolding } : { from: otherHolding, to: cph };

/** A movement as it would be filed, line by line. */
export async function describeFiling(movement: Movement) {
  const { species, date, tags } = movement;
  const other = { ...movement, otherHolding: movement.otherHolding.trim() || '(not given)' };
  const { from, to } = holdings(other, (await readCph()) || '(your CPH — not set)');
  return [
    `${tags.length} ${species}`,
    `From ${from}`,
    `To ${to}`,
    `Moved ${date}`,
    `Filed with ${species === 'sheep' ? 'Livestock Information' : pack().livestock.cattleRegister}`,
  ];
}
