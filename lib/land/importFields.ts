import { Told } from '@/lib/device/dialogs';
import type { Parcel } from '@/lib/land/lookUps/parcels';
import { NoAnswer, NotSent } from '@/lib/link/failures';
import { hearOfOthers } from '@/lib/link/sync/sync';
import { arrival } from '@/lib/store/arrival';
import { save } from '@/lib/store/db';
import { isBuilding, listFields, saveField, type FieldRecord } from '@/lib/store/land/fields';
import { measure } from '@/lib/store/land/outlines';
import { landFinder } from '@/lib/store/land/sameLand';

/** A parcel that the farmer may bring in. */
export type Offer = Parcel & {
  /** Its reference, or where it has none its place in the list, from 0; no other parcel's on offer. */
  key: string;
  /** What the farmer knows it by: its reference, or its place from 1. */
  called: string;
  areaHa: number;
  /** The names of the farm's fields that are of the same land. */
  known: readonly string[];
};

/** Where parcels came from: the land register, by the farm's number there, or a file. */
export type From = { source: 'rpa'; sbi: string } | { source: 'import'; sbi?: undefined };

export type Found = { offers: Offer[]; from: From };

/** The text, with " (2)" put to it until no other is the same. */
function apart(text: string, taken: Set<string>) {
  while (taken.has(text.toLowerCase())) text += ' (2)';
  taken.add(text.toLowerCase());
  return text;
}

/** Parcels under keys of their own: a register lists one reference twice where a lane cuts the field in two. */
export function offered(parcels: readonly Parcel[], land: readonly FieldRecord[] = []): Offer[] {
  const fieldsOn = landFinder(onMap(land));
  const keys = new Set<string>();
  return parcels.map((parcel, i) => ({
    ...parcel,
    key: apart(parcel.ref ?? `p${i}`, keys),
    called: parcel.ref ?? String(i + 1),
    areaHa: parcel.areaHa ?? measure(parcel.geometry).areaHa,
    known: fieldsOn(parcel.geometry).map(({ name }) => name),
  }));
}

const onMap = (land: readonly FieldRecord[]) => land.filter((row) => !isBuilding(row) && !row.archived);

/** Those that aren't the farm's fields already by their reference, archived ones too. */
function missingFrom<P extends Parcel>(land: readonly FieldRecord[], parcels: readonly P[]): P[] {
  const refs = new Set(land.filter((field) => !isBuilding(field)).map(({ parcelRef }) => parcelRef));
  const missing = parcels.filter(({ ref }) => !ref || !refs.has(ref));
  if (!missing.length) throw new Told('All in already', 'Every field in there is already on your map.');
  return missing;
}

/** What is new among the parcels that came; `none` says why there may be none at all. */
export async function findNew(parcels: readonly Parcel[], none: string) {
  if (!parcels.length) throw new Told('No fields came back', none);
  if (await arrival())
    throw new Told(
      'Your farm’s records aren’t all here yet',
      'These fields may be among them. Try again once they’re in.',
    );
  await hearOfOthers(10);
  const land = await listFields(true);
  return offered(missingFrom(land, parcels), land);
}

/** Tiny bits, as yards and verges, start unticked, and so does land that the farm has: it would be there twice. */
export const tickedFirst = (offers: readonly Offer[]): ReadonlySet<string> =>
  new Set(offers.filter(({ areaHa, known }) => areaHa >= 0.2 && !known.length).map(({ key }) => key));

type Names = Readonly<Record<string, string>>;

/** The names that the parcels came with, by their keys. */
export const firstNames = (offers: readonly Offer[]): Names =>
  Object.fromEntries(offers.map(({ key, name = '' }) => [key, name]));

/**
 * Puts the ticked parcels on the map, all or none. Those that another phone brought in meanwhile are left out, and no name
 * is given twice: that is how the wrong field gets done.
 */
export const addFields = (ticked: readonly Offer[], names: Names, { source, sbi }: From) =>
  save(async (db) => {
    const land = await listFields(true, 'all', db);
    const taken = new Set(land.filter(({ archived }) => !archived).map(({ name }) => name.trim().toLowerCase()));
    const fieldsOn = landFinder(onMap(land));
    const stillNew = ticked.filter(({ geometry, known }) => known.length || !fieldsOn(geometry).length);
    for (const { key, ref, geometry, areaHa, description = '' } of missingFrom(land, stillNew)) {
      const field = {
        name: apart(names[key]?.trim() || `Field ${ref ?? key}`, taken),
        geometry: JSON.stringify(geometry),
        source,
        parcelRef: ref ?? null,
        sbi: sbi ?? null,
        areaHa,
        landUse: /arable|crop/i.test(description) ? 'crop' : 'grazing',
      } as const;
      await saveField(field, db);
    }
  });

/** The same for who named them for a while. A save waits for no weak signal: few farms have two phones at this at once. */
export async function addNamed(ticked: readonly Offer[], names: Names, from: From) {
  await hearOfOthers();
  await addFields(ticked, names, from);
}

/** Why parcels couldn't be had, in words for the farmer. */
export function whyNot(error: unknown) {
  if (error instanceof NotSent || error instanceof NoAnswer) return 'No signal. Try again when you have some.';
  return error instanceof Error ? error.message : String(error);
}

/** How to get at a boundary file. */
export const FILE_REGIONS = [
  {
    key: 'wales',
    label: 'Wales',
    help: 'Sign in to RPW Online, open your land on the map and choose Download Shapefiles. Save the zip to Files (or email it to yourself and save it), then pick it below.',
  },
  {
    key: 'scotland',
    label: 'Scotland',
    help: 'Sign in to Rural Payments and Services, open the Data tab and choose Export Shapefiles. Save the zip to Files, then pick it below.',
  },
  {
    key: 'ni',
    label: 'Northern Ireland',
    help: 'Export your fields from DAERA Online, or from any mapping program, as a shapefile (zip), KML or GeoJSON, save it to Files and pick it below.',
  },
  {
    key: 'other',
    label: 'Land App / Google Earth',
    help: 'Export your fields as a shapefile (zip), KML/KMZ or GeoJSON, save it to Files and pick it below.',
  },
] as const;
