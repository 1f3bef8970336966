import { useLocalSearchParams } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { isWithBcms } from '@/lib/base/regions';
import { tell } from '@/lib/device/dialogs';
import { readPickedText } from '@/lib/device/pickedText';
import { pickFile } from '@/lib/device/pickFile';
import { bcmsHerdList } from '@/lib/herd/import/bcmsHerd';
import { compareAnimals, findAnimals, readHerdFile, type ComparedList } from '@/lib/herd/import/importHerd';
import { ComparedHerd } from '@/ui/herd/ComparedHerd';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading, Label } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import { trySave } from '@/ui/trySave';
import { usePack } from '@/ui/useRegion';

type MorningList = NonNullable<Awaited<ReturnType<typeof bcmsHerdList>>>;

/** Compares the register with a herd list from outside, and brings it into step as far as the farmer says so. */
export default function ImportHerd() {
  const { bcms } = useLocalSearchParams<{ bcms?: string }>();
  const [text, setText] = useState('');
  const [morning, setMorning] = useState<MorningList | null>(null);
  const [list, setList] = useState<ComparedList | null>(null);
  /** What the screen is at, in words. */
  const [busy, setBusy] = useState('');
  const left = useRef<AbortController>(null);
  const pack = usePack();
  const { cattleRegister } = pack.livestock;
  const how = isWithBcms(pack) ? FROM_CTS : `Get your herd list from ${cattleRegister}, then pick the file here.`;

  const compare = async (given: string, from?: MorningList) => {
    setBusy('Comparing…');
    const file = await readHerdFile(given, from);
    if (file) return setList(file);
    left.current = new AbortController();
    setBusy('Tovo is reading…');
    const found = await findAnimals(given, left.current.signal);
    if (!found) return;
    if ('problem' in found) await tell(...found.problem);
    else setList(await compareAnimals(found.animals));
  };

  const read = (given: string, from?: MorningList) =>
    given.trim()
      ? compare(given, from).finally(() => setBusy(''))
      : tell('Nothing to read', 'Paste your herd list in first — any format does.');
  const readMorning = (from: MorningList) => trySave(() => read(from.csv, from));

  const chooseFile = async () => {
    try {
      const file = await pickFile(HERD_FILES);
      if (!file) return;
      const held = await readPickedText(file);
      if (!held.trim()) return await tell('Empty file', `${file.name} has nothing in it.`);
      setText(held);
      await read(held);
    } catch (error) {
      const why = error instanceof Error && error.message;
      await tell("Couldn't open that file", why || 'Try pasting the contents instead.');
    }
  };

  const arrive = useEffectEvent(async (fetched: MorningList) => {
    setMorning(fetched);
    // On a weak signal the farmer may have begun with another list meanwhile.
    if (bcms && !list && !busy) await readMorning(fetched);
  });
  useEffect(() => {
    let here = true;
    void bcmsHerdList()
      .catch(() => null)
      .then((fetched) => (here && fetched ? arrive(fetched) : undefined));
    return () => {
      here = false;
      left.current?.abort();
    };
  }, []);

  if (list) return <ComparedHerd list={list} onChange={setList} />;
  return (
    <Screen style={styles.page}>
      {morning && (
        <Card style={styles.card}>
          <Heading>BCMS&apos;s list of your holding</Heading>
          <Body>As your agent, Tavrel fetches it from BCMS every morning — no downloading for you.</Body>
          <BigButton title="Check my herd against it" disabled={!!busy} onPress={() => readMorning(morning)} />
        </Card>
      )}
      <Body>{`${how} ${CONFIRMED}`}</Body>
      <BigButton title="Choose herd file" disabled={!!busy} onPress={chooseFile} />
      <Label style={styles.or}>Or paste it in</Label>
      <TextBox
        multiline
        aria-label="Your herd list"
        placeholder={EXAMPLE}
        autoCorrect={false}
        value={text}
        onChangeText={setText}
        style={styles.box}
      />
      <BigButton
        title={busy || 'Read the list'}
        variant="ghost"
        disabled={!!busy}
        onPress={() => trySave(() => read(text))}
      />
    </Screen>
  );
}

/** A herd file goes by any of these: which one depends on the programs that the phone has. */
const HERD_FILES = ['text/csv', 'text/comma-separated-values', 'text/plain', 'application/vnd.ms-excel', '*/*'];

const FROM_CTS =
  "Download your herd export from CTS Online, then pick the file here. It's read on the phone in a second — no signal needed — and checked against BCMS's own count.";
const CONFIRMED = "Nothing is added to your register until you've had a look and confirmed.";
const EXAMPLE = 'UK 123456 10001, born 14/03/2024, Limousin heifer\nUK 123456 10002...';

const styles = StyleSheet.create({
  page: { gap: 14 },
  card: { gap: 10 },
  or: { textAlign: 'center' },
  box: { minHeight: 180, paddingVertical: 14, textAlignVertical: 'top' },
});
