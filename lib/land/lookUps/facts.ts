import { isObject } from '@/lib/base/json';
import { phoneCall } from '@/lib/link/call';
import { getRegion } from '@/lib/link/farm/aboutYou';
import type { FieldRecord } from '@/lib/store/land/fields';
import { metaOrNone } from '@/lib/store/meta';
import { isKnown, marksOf, readByField, type ByField } from './byField';
import { ringsOf, type FieldRing } from './fieldRings';
import { lookUp } from './lookUp';

export { factsLine, factsLines } from './factsText';

/** What a government map says of a field. Its key begins with the country, as "wa.nvz". */
export type LandLayer = { key: string; label: string; detail?: string; source: string };

export type LandFacts = { layers: LandLayer[]; terrain?: { line: string; source: string } };
export type LandFactsCache = ByField<LandFacts>;

declare module '@/lib/link/actions' {
  interface SyncActions {
    /** What government maps say of fields; `force` where it is to be looked up anew. */
    fieldFacts: {
      ask: { fields: FieldRing[]; region: string; force: boolean };
      reply: { fields?: { [id: string]: LandFacts | null } };
    };
  }
}

/** The land facts that the phone has kept. */
export const savedFacts = async () => readByField(await metaOrNone('land:facts'), readFacts);

/**
 * The land facts of the farm's fields. Each field is looked up once for its outline and the farm's region, whose own maps
 * tell of it, or with `force` anew; without an answer it is what the phone has kept, or null.
 */
export async function landFacts(fields: readonly FieldRecord[], force = false): Promise<LandFactsCache | null> {
  const [kept, region] = await Promise.all([savedFacts(), getRegion().catch(() => '')]);
  const country = region === 'GB-ENG' ? '' : region; // where none was chosen it is England's, too
  const rings = ringsOf(fields);
  const asked = force || !kept ? rings : rings.filter((ring) => !isKnown(kept, ring, country));
  if (!asked.length) return kept;
  const ask = async () => {
    const reply = await phoneCall('fieldFacts', { fields: asked, region, force });
    const answer = { fetchedAt: new Date().toISOString(), fields: reply.fields, outlines: marksOf(asked, country) };
    const fresh = readByField(answer, readFacts);
    if (!fresh) return null;
    const known = await savedFacts(); // by now: the farm map and a field's page may ask at the same time
    return {
      ...fresh,
      fields: { ...known?.fields, ...fresh.fields },
      outlines: { ...known?.outlines, ...fresh.outlines },
    };
  };
  return (await lookUp('land:facts', ask).catch(() => null)) ?? kept;
}

function readFacts(value: unknown): LandFacts | null {
  const { layers, terrain } = (value ?? {}) as Partial<Record<keyof LandFacts, unknown>>;
  if (!Array.isArray(layers)) return null;
  const ground = terrain as LandFacts['terrain'] | null;
  return {
    layers: layers.flatMap(readLayer),
    ...(isText(ground?.line) && { terrain: { line: ground.line, source: String(ground.source ?? '') } }),
  };
}

function readLayer(value: unknown): LandLayer[] {
  if (!isObject(value)) return [];
  const { key, label, detail, source } = value as Partial<Record<keyof LandLayer, unknown>>;
  if (!isText(key) || !isText(label)) return [];
  return [{ key, label, source: isText(source) ? source : '', ...(isText(detail) && { detail }) }];
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';
