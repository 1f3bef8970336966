import { fmtDate } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { readCount } from '@/lib/base/readNumber';
import { pack } from '@/lib/base/regions';
import { isSheepTag, spacedTag } from '@/lib/base/tags';
import { dayAndYear, dayInFull } from '@/lib/base/when';
import type { Words } from '@/lib/device/dialogs';
import { fullName } from '@/lib/herd/tags/untagged';
import { coverOn, retestFrom, type TbTest } from '@/lib/store/health/tb';
import { isFlockDose } from '@/lib/store/health/treatments';
import { headIn, lastOfEach, type MeatWithdrawal } from '@/lib/store/health/withdrawals';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import type { Standstill } from '@/lib/store/herd/deadlines';
import { pricePaid, type MovementAnswers } from './movement';

/** What the farmer is warned of before a movement is saved, and shown of it. */

/** Says that nothing may leave yet. It can be recorded all the same. */
export const standstillWarning = (
  { direction }: MovementAnswers,
  standstill: Standstill | null | undefined,
): Words | null =>
  direction === 'off' && standstill
    ? [
        `Standstill until ${fmtDate(standstill.until)}`,
        `Nothing can move off until then (${standstill.cause.toLowerCase()}). You can still record it for the date it happens.`,
      ]
    : null;

/** Names the cattle that no clear TB test lets go on the day of the move, and the test that keeps cattle here. */
export function tbWarnings({ species, direction, going, date }: MovementAnswers, tests: readonly TbTest[]): Words[] {
  if (species === 'sheep' || direction === 'on') return [];
  const coverOf = coverOn(tests, date);
  const uncovered = going
    .map((animal) => ({ animal, ...coverOf(animal) }))
    .filter(({ needsTest, validUntil }) => needsTest && !validUntil);
  const byTest = groupBy(uncovered, ({ heldBy }) => heldBy);
  const untested = byTest.get(undefined) ?? [];
  const warnings = [...byTest].flatMap(([test, held]): Words[] => {
    const names = held.map(({ animal }) => fullName(animal));
    return test ? [heldWarning(test, whoOf(names, going.length))] : [];
  });
  if (untested.length)
    warnings.push([
      `${ofThese(untested)} ${untested.length === 1 ? 'has' : 'have'} no clear TB test in the last ${pack().livestock.tbPreMovementDays} days`,
      "Cattle over 6 weeks need one before they move off — unless they're going straight to slaughter or to an approved finishing unit.",
    ]);
  return warnings;
}

function heldWarning(test: TbTest, who: string): Words {
  const { result, testedOn } = test;
  const retest = retestFrom(test);
  const licence = `a licence from ${pack().livestock.tbOffice}`;
  return result === 'reactors'
    ? [
        `Reactors in your TB test of ${dayAndYear(testedOn)}`,
        `Until the whole herd tests clear, cattle can leave only with ${licence} — calves, and any going to slaughter, too.`,
      ]
    : [
        `Your TB test of ${dayAndYear(testedOn)} was inconclusive`,
        `Until ${retest ? `a test from ${dayAndYear(retest)} on is` : 'tested'} clear, ${who} can leave only with ${licence} — to slaughter, too.`,
      ];
}

/** Names each, since the farmer has to know which to keep at home, or all that go in short. */
const whoOf = (names: readonly string[], going: number) =>
  names.length > 1 && names.length === going ? 'all of them' : names.map(inParts).join(', ');

/** "UK 341234 100017", "3 of these" */
const ofThese = (found: readonly { animal: AnimalRecord }[]) =>
  found[0] && found.length === 1 ? fullName(found[0].animal) : `${found.length} of these`;

/**
 * Names the animals that may not be eaten yet on the day of the move, out of the withdrawals that run then. Which sheep had
 * a dose by number nobody knows: all such doses are told, also where tagged sheep go. The sale itself is allowed.
 */
export function withdrawalWarning(
  { species, direction, going, tagged, heads }: MovementAnswers,
  running: readonly MeatWithdrawal[],
): Words | null {
  if (direction === 'on') return null;
  const isSheep = species === 'sheep';
  const leaving = new Set((isSheep ? tagged : going).map(({ id }) => id));
  const held = lastOfEach(running).filter((dose) => (isFlockDose(dose) ? isSheep : leaving.has(dose.animalId)));
  const [first, ...others] = held;
  if (!first) return null;
  const rule = "Not for slaughter until that's over. If you sell to another farm, tell the buyer.";
  if (!others.length)
    return [`In meat withdrawal: ${inParts(first.animalTag)} until ${dayAndYear(first.withdrawalEnd)}`, rule];
  // "All of them" can't be said of sheep dosed by number.
  const all = held.some(isFlockDose) ? 0 : isSheep ? readCount(heads) : going.length;
  const days = [...groupBy(held, ({ withdrawalEnd }) => withdrawalEnd)].map(([day, doses]) => {
    const names = doses.map(({ animalTag }) => animalTag);
    return `Until ${dayAndYear(day)}: ${whoOf(names, all)}.`;
  });
  return [`${headIn(held)} ${species} are in meat withdrawal`, [...days.reverse(), rule].join('\n')];
}

/** With spaces at which no line breaks. */
const inParts = (tag: string) =>
  isSheepTag(tag)
    ? spacedTag(tag).replaceAll(' ', '\u00a0')
    : tag.replace(/^UK ?(\d{6}) ?(\d) ?(\d{5})$/, 'UK\u00a0$1\u00a0$2\u00a0$3');

const MOST_TAGS = 4;

function tagList(tags: readonly string[]) {
  const listed = tags.length > MOST_TAGS ? tags.slice(0, MOST_TAGS - 1) : tags;
  const others = tags.length - listed.length;
  const words = listed.map(inParts).join(', ');
  return others ? `${words} and ${others} more` : words;
}

/** What will be saved, an answer a row. */
export function movementSummary(answers: MovementAnswers) {
  const { species, direction, place, date, going, coming, price, group, heads, tagged } = answers;
  const off = direction === 'off';
  const rows: [label: string, value: string][] = [
    ['Moving', off ? 'Off the holding' : 'Onto the holding'],
    [off ? 'To' : 'From', place.trim()],
    ['Date', dayInFull(date)],
  ];
  if (species === 'sheep') {
    rows.push(['Sheep', `${readCount(heads) || '?'} ${group.toLowerCase()}`]);
    if (off && tagged.length) rows.push([`With tags (${tagged.length})`, tagList(tagged.map(fullName))]);
    return rows;
  }
  const tags = off ? going.map(fullName) : coming.map(({ tag }) => tag);
  rows.push([tags.length === 1 ? 'Animal' : `Animals (${tags.length})`, tagList(tags)]);
  if (off) return rows;
  const said = (answer?: boolean) => coming.filter(({ cameAssured }) => cameAssured === answer).length;
  const unsaid = said() ? ` · ${said()} not said` : '';
  if (said() < coming.length) rows.push(['Farm assured', `${said(true)} yes · ${said(false)} no${unsaid}`]);
  if (pricePaid(price)) rows.push(['Paid', `£${price.replace(/£/g, '').trim()} each`]);
  return rows;
}
