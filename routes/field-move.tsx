import { useLocalSearchParams } from 'expo-router';
import { useCallback, useEffect, useEffectEvent, useRef } from 'react';
import { fieldBadges } from '@/lib/land/map/mapColours';
import {
  groupLine,
  herdChoices,
  moveBanner,
  moveInHand,
  newMove,
  OFF,
  readStock,
  saveMove,
  type AskedMove,
  type Stock,
} from '@/lib/land/moveStock';
import { moveRules } from '@/lib/store/land/grazingRules';
import { parseGeometry } from '@/lib/store/land/outlines';
import { Chips } from '@/ui/kit/Chips';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Missing } from '@/ui/kit/Loaded';
import { NoRows } from '@/ui/kit/NoRows';
import { Row } from '@/ui/kit/Row';
import { Body, Heading, Label } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { useSettling } from '@/ui/kit/useSettling';
import { FarmMap, type FarmMapHandle } from '@/ui/land/FarmMap';
import { MapBanner } from '@/ui/land/MapBanner';
import { MapPage } from '@/ui/land/MapPage';
import { MoveForm } from '@/ui/land/move/MoveForm';
import { trySave } from '@/ui/trySave';
import { useRecords, type Records } from '@/ui/useRecords';

const TITLE = 'Move stock';

/** Records that a stock group has gone into a field or building, or has left the map. */
export default function FieldMove() {
  const records = useRecords(readStock);
  if (records.data) return <MoveStock stock={records.data} records={records} />;
  return (
    <MapPage title={TITLE} map={null}>
      <Missing {...records} />
    </MapPage>
  );
}

function MoveStock({ stock, records }: { stock: Stock; records: Records<Stock> }) {
  const asked = useLocalSearchParams<AskedMove>();
  const { answers, answer } = useAnswers(() => newMove(asked, stock));
  const leave = useAskToLeave([answers.head, answers.day, answers.grass].some((said) => said !== null));
  const move = moveInHand(answers, stock);
  const { group, place, here, next } = move;
  const isGoing = !!place || move.isOff;
  const herds = herdChoices(stock);
  const rules = useRules(move);
  const settling = useSettling([group?.key, isGoing].join());

  const map = useRef<FarmMapHandle>(null);
  const showWay = useEffectEvent(() => {
    const shown = place ? [place, here] : [...stock.fields, ...stock.buildings];
    map.current?.fit(
      shown.flatMap((one) => (one && parseGeometry(one)) ?? []),
      [110, 20, 20, 20],
    );
  });
  useEffect(() => {
    const timer = setTimeout(showWay, 300); // by then the map has its new size
    return () => clearTimeout(timer);
  }, [place?.id]);

  const choose = (to: string) => answer((was) => (was.to === to ? {} : { to, grass: null }));
  const save = async () => {
    if (await trySave(() => saveMove(move))) leave();
  };
  return (
    <MapPage
      title={TITLE}
      style={settling}
      map={
        <FarmMap
          ref={map}
          fields={stock.fields}
          buildings={stock.buildings}
          named
          selected={[place, here].flatMap((one) => one?.id ?? [])}
          badges={fieldBadges(stock, stock.context)}
          onFieldPress={choose}
          onBuildingPress={choose}
        >
          <MapBanner {...moveBanner(move)} />
        </FarmMap>
      }
    >
      {group ? (
        <>
          <Heading>{group.label}</Heading>
          <Body>{groupLine(move, !!records.coming)}</Body>
        </>
      ) : herds.length ? (
        <>
          <Label>Stock</Label>
          <Chips
            options={herds}
            onChange={(key) => answer({ ...herds.find((herd) => herd.key === key)!.answers, head: null })}
          />
        </>
      ) : (
        <NoRows records={records}>No stock on the farm yet — add your herd or flock first.</NoRows>
      )}
      {group && !isGoing && next && (
        <Row
          card
          title={`Next: ${next.field.name}`}
          sub={next.badge.line}
          value="Choose"
          onPress={() => choose(next.field.id)}
        />
      )}
      {group && !isGoing && <LinkLine title="Sold or away — off the map" onPress={() => choose(OFF)} />}
      {group && isGoing && <MoveForm move={move} rules={rules} answer={answer} onSave={save} />}
      {group && group.key !== asked.group && (
        <LinkLine title="Different stock" onPress={() => answer({ group: null, from: null, head: null })} />
      )}
    </MapPage>
  );
}

/** What the rules say of the chosen group's way to the chosen place. */
function useRules({ group, here, place, isOff }: ReturnType<typeof moveInHand>) {
  const isAsked = !!group && (!!place || isOff);
  const read = useCallback(
    async () => (isAsked ? (await moveRules(group, here, place)).lines : []),
    [isAsked, group, here, place],
  );
  // By this key: until they are read, none of another group or place are shown.
  return useRecords(read, [group?.key, here?.id, place?.id, isOff].join()).data ?? [];
}
