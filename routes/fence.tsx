import { router, useLocalSearchParams } from 'expo-router';
import { useEffect, useMemo, useRef } from 'react';
import { shareText } from '@/lib/device/share';
import { handOff } from '@/lib/land/fence/fence';
import { FENCES } from '@/lib/land/fence/fenceBill';
import { fenceInHand, fencingBanner, merchantList, newFencing, planOf, spacingsFor } from '@/lib/land/fence/fencing';
import { listFields } from '@/lib/store/land/fields';
import { parseGeometry } from '@/lib/store/land/outlines';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { NoRows } from '@/ui/kit/NoRows';
import { Body, Label } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { FarmMap, type FarmMapHandle } from '@/ui/land/FarmMap';
import { FenceBillCard } from '@/ui/land/fence/FenceBillCard';
import { MapBanner } from '@/ui/land/MapBanner';
import { MapPage } from '@/ui/land/MapPage';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';

const fields = () => listFields();
const MODES = [
  { key: 'sides', label: 'Sides of a field' },
  { key: 'line', label: 'A new line' },
] as const;
const GATEWAYS = ['None', '1', '2', '3', '4'].map((label, n) => ({ key: String(n), label }));

/** Plans a fence on the map, and says what it takes. */
export default function Fence() {
  const { field: fieldId, back } = useLocalSearchParams<{ field?: string; back?: string }>();
  const records = useRecords(fields);
  const land = records.data;
  const map = useRef<FarmMapHandle>(null);
  const { answers, answer, picked } = useAnswers(() => newFencing(fieldId));
  const { make } = useMaking('Couldn’t share the list');
  const { mode, line } = answers;
  const fence = useMemo(() => fenceInHand(answers, land ?? []), [answers, land]);
  const { field, runs, chosen, bill } = fence;
  const lines = useMemo(
    () => runs.map((run) => ({ key: run.key, coords: run.coords, on: chosen.includes(run) })),
    [runs, chosen],
  );

  const geometry = field?.geometry ?? null;
  useEffect(() => {
    const outline = parseGeometry({ geometry });
    const timer = setTimeout(() => outline && map.current?.fit([outline], [120, 40, 40, 40]), 300);
    return () => clearTimeout(timer);
  }, [geometry]);

  const sendFencer = () => {
    handOff(planOf(fence));
    if (back === '1') router.back();
    else router.push({ pathname: '/field-job', params: { fields: field?.id ?? '', task: 'fencing' } });
  };

  return (
    <MapPage
      title="Fencing"
      map={
        land && (
          <FarmMap
            ref={map}
            fields={land}
            selected={field ? [field.id] : []}
            onFieldPress={(id) => answer((was) => (was.fieldId === id ? {} : { fieldId: id, sides: [] }))}
            lines={lines}
            onLinePress={(key) =>
              mode === 'sides' &&
              answer(({ sides }) => ({
                sides: sides.includes(key) ? sides.filter((one) => one !== key) : [...sides, key],
              }))
            }
            drawing={mode === 'line' ? 'line' : null}
            draft={mode === 'line' ? line : []}
            onDrawTap={(point) => answer((was) => ({ line: [...was.line, point] }))}
          >
            <MapBanner main={fencingBanner(answers, fence)} />
          </FarmMap>
        )
      }
    >
      {!land?.length && mode === 'sides' && (
        <NoRows records={records}>Add your fields on the farm map first, or draw a new line.</NoRows>
      )}
      <Chips options={MODES} {...picked('mode')} />
      {field && (
        <Pair>
          <BigButton
            half
            title="Whole field"
            variant="ghost"
            onPress={() => answer({ sides: runs.map(({ key }) => key) })}
          />
          <BigButton half title="Clear" variant="ghost" onPress={() => answer({ sides: [] })} />
        </Pair>
      )}
      {mode === 'line' && line.length > 0 && (
        <Pair>
          <BigButton
            half
            title="Undo"
            variant="ghost"
            onPress={() => answer((was) => ({ line: was.line.slice(0, -1) }))}
          />
          <BigButton half title="Start again" variant="ghost" onPress={() => answer({ line: [] })} />
        </Pair>
      )}
      <Label>The fence</Label>
      <Chips options={FENCES} value={fence.type.key} onChange={(key) => answer({ fence: key, spacing: null })} />
      <Label>Stakes every</Label>
      <Chips
        options={spacingsFor(fence.type).map((m) => ({ key: String(m), label: `${m} m` }))}
        value={String(fence.spacing)}
        onChange={(m) => answer({ spacing: Number(m) })}
      />
      <Label>Gateways in it</Label>
      <Chips
        options={GATEWAYS}
        value={String(answers.gateways)}
        onChange={(count) => answer({ gateways: Number(count) })}
      />
      {bill ? (
        <>
          <FenceBillCard {...fence} />
          <BigButton title={back === '1' ? 'Use this for the job' : 'Send a fencer the job'} onPress={sendFencer} />
          <BigButton
            title="Send the list to the merchant"
            variant="ghost"
            onPress={() => make('list', () => shareText(merchantList(fence)))}
          />
        </>
      ) : (
        <Body>
          {mode === 'sides'
            ? 'Tap a field on the map, then the sides you’re fencing — or Whole field.'
            : 'Tap along the line on the map.'}
        </Body>
      )}
    </MapPage>
  );
}
