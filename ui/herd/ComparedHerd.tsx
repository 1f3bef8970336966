import { router } from 'expo-router';
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { todayIso } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { isWithBcms } from '@/lib/base/regions';
import { isSure, tell } from '@/lib/device/dialogs';
import { incomingLine, type ComparedList } from '@/lib/herd/import/importHerd';
import { addListed, markGone } from '@/lib/store/herd/herdImport';
import { RingBcms } from '@/ui/herd/filing/RingBcms';
import { OtherTags } from '@/ui/herd/OtherTags';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Screen } from '@/ui/kit/Screen';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Heading, Mono } from '@/ui/kit/text';
import { useOwnBack } from '@/ui/kit/useOwnBack';
import { usePress } from '@/ui/kit/usePress';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { usePack } from '@/ui/useRegion';

type Props = {
  list: ComparedList;
  /** Gets the list as it stands after something was done about it; null starts again. */
  onChange: (list: ComparedList | null) => void;
};

/** What a herd list has that the register lacks, and the other way round. */
export function ComparedHerd({ list, onChange }: Props) {
  const { about, toAdd, gone, otherTags, takenBack } = list;
  const [adding, setAdding] = useState(false);
  const leaving = useRef(false);
  useOwnBack({ own: adding, onBack: () => {}, leaving }); // it leaves by itself once they are added

  const add = async () => {
    setAdding(true);
    const done = await trySave(() => addListed(toAdd));
    setAdding(false);
    if (!done) return;
    const { added, skipped } = done.result;
    const known = skipped ? `, ${skipped} already on the register` : '';
    await tell('Herd imported', `${fmtCount(added, 'animal')} added${known}.`, 'Done');
    leaving.current = true;
    router.back();
  };

  return (
    <Screen style={styles.page}>
      <Body style={styles.about}>{about}</Body>
      {gone.length > 0 && <GoneCard list={list} onMarked={() => onChange({ ...list, gone: [] })} />}
      {otherTags.length > 0 && <OtherTags animals={otherTags} />}
      {takenBack.length > 0 && <TakenBackCard animals={takenBack} />}
      {toAdd.length ? (
        <Heading>{`${toAdd.length} not on your register — check them before you add them`}</Heading>
      ) : (
        <Card style={styles.card}>
          <Heading>Nothing new to add</Heading>
          <Body>Every animal on this list is already on your register.</Body>
        </Card>
      )}
      {toAdd.slice(0, 20).map((animal, i) => (
        <Row card key={i} title={<TagNo tag={animal.tag} />} sub={incomingLine(animal)} />
      ))}
      <More than={20} of={toAdd} />
      {toAdd.length > 0 && (
        <BigButton title={adding ? 'Adding…' : `Add ${toAdd.length} to the register`} disabled={adding} onPress={add} />
      )}
      {toAdd.length || gone.length ? (
        <BigButton title="Start again" variant="ghost" disabled={adding} onPress={() => onChange(null)} />
      ) : (
        <BigButton title="Done" onPress={() => router.back()} />
      )}
    </Screen>
  );
}

const MARKS = { dead: 'died', moved_off: 'moved off' } as const;

/** The cattle that the list no longer holds. */
function GoneCard({ list, onMarked }: { list: ComparedList; onMarked: () => void }) {
  const { gone, named, here } = list;
  const register = usePack().livestock.cattleRegister;
  const one = gone.length === 1;
  const mark = usePress(async (status: keyof typeof MARKS) => {
    const title = `Mark ${gone.length} as ${MARKS[status]}?`;
    // Another holding's file lacks most of them, too.
    const message = `${one ? 'It comes' : 'They come'} off your register, dated today. This list names ${named} of your ${here} cattle.`;
    if (!(await isSure(title, message, `Mark ${gone.length}`, 'Go back'))) return;
    const marked = await trySave(() => markGone(gone, status, todayIso()));
    if (!marked) return;
    onMarked();
    await tell('Register updated', `${marked.result} marked as ${MARKS[status]}.`);
  });
  return (
    <Card style={[styles.card, styles.gone]}>
      <Heading>{`${gone.length} on your register ${one ? 'is' : 'are'} not on this export`}</Heading>
      <Body>
        {`${register} no longer lists ${one ? 'this one' : 'these'}, so ${one ? 'it has' : 'they have'} probably died or gone off the holding. We won't touch your register unless you say so. They'll be dated today — ${register}'s list doesn't say when each one left.`}
      </Body>
      <Tags of={gone} />
      <Pair>
        <BigButton half title="They died" variant="ghost" onPress={() => mark('dead')} />
        <BigButton half title="They went off" variant="ghost" onPress={() => mark('moved_off')} />
      </Pair>
      <Body style={styles.small}>If it&apos;s a mix, leave this and mark them individually under Record.</Body>
    </Card>
  );
}

/** The cattle that it doesn't hold because of what was recorded by mistake. */
function TakenBackCard({ animals }: { animals: ComparedList['takenBack'] }) {
  const pack = usePack();
  const register = pack.livestock.cattleRegister;
  return (
    <Card style={[styles.card, styles.gone]}>
      <Heading>{`${register} has ${animals.length} of yours down as gone`}</Heading>
      <Body>
        {`You took that back, so ${animals.length === 1 ? 'it stays' : 'they stay'} on your register. Ring ${register} to have their list put right.`}
      </Body>
      <Tags of={animals} />
      {isWithBcms(pack) && <RingBcms />}
    </Card>
  );
}

const Tags = ({ of }: { of: ComparedList['gone'] }) => (
  <>
    <View>
      {of.slice(0, 6).map(({ id, tag }) => (
        <Mono key={id} style={styles.tag}>
          {tag}
        </Mono>
      ))}
    </View>
    <More than={6} of={of} />
  </>
);

const More = ({ than, of }: { than: number; of: readonly unknown[] }) =>
  of.length > than && <Body>{`…and ${of.length - than} more.`}</Body>;

const styles = StyleSheet.create({
  page: { gap: 14 },
  about: { fontWeight: '700', color: colors.ink },
  card: { gap: 10 },
  gone: { borderColor: colors.twine },
  tag: { fontSize: 15, lineHeight: 23 },
  small: { fontSize: 13.5, lineHeight: 19 },
});
