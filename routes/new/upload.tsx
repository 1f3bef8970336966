import { router, useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { choose, tell } from '@/lib/device/dialogs';
import { unreadOf } from '@/lib/link/papers/readPaper';
import { dropPending } from '@/lib/money/papers/pendingPhoto';
import { formFor, getPaper, readAny, whyUnread, type PaperForm, type Source } from '@/lib/money/papers/upload';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { IconDisc } from '@/ui/kit/IconDisc';
import { Live } from '@/ui/kit/Live';
import { Screen } from '@/ui/kit/Screen';
import { BigNumber, Body, Heading } from '@/ui/kit/text';
import { useSeemsDone } from '@/ui/kit/useSeemsDone';
import { PendingPhoto } from '@/ui/money/papers/PendingPhoto';
import { colors } from '@/ui/theme';

/** Takes any money paper, has it read, and opens the form that it belongs in. Nothing is saved here. */
export default function Upload() {
  const [reading, setReading] = useState(false);
  const visit = useRef(new AbortController());
  useFocusEffect(
    useCallback(() => {
      const here = (visit.current = new AbortController());
      return () => here.abort(); // else the answer would take another screen's place
    }, []),
  );

  const go = async (source: Source) => {
    const { signal } = visit.current;
    const paper = await getPaper(source);
    if (!paper || signal.aborted) return;
    if ('error' in paper) return tell('No photo yet', paper.error);
    setReading(true);
    const read = await readAny(paper, signal);
    setReading(false);
    if (signal.aborted) return;
    const { reply } = read;
    const form = reply?.kind
      ? formFor(reply, paper.photo)
      : await byHand(whyUnread(unreadOf(read), paper), paper.photo);
    if (!form)
      return tell("That doesn't look like money", "It's not a receipt, a bill or money in. Try another photo.");
    // The form has a copy; that for money in keeps none, and needs none once it was read.
    if (source === 'pending' && (form.params?.photo || reply?.kind === 'money_in')) void dropPending();
    router.replace(form);
  };

  return (
    <Screen style={styles.page}>
      <Card style={styles.card}>
        <IconDisc name="receipt" size={56} />
        <Heading style={styles.words}>A receipt, a bill or money in</Heading>
        <Body style={styles.words}>
          Photograph it, or pick the PDF, and Tavrel files it in the right place. Milk statements too. You check it
          before it's saved.
        </Body>
      </Card>
      {reading ? (
        <Progress />
      ) : (
        <>
          <PendingPhoto onUse={() => go('pending')} />
          <BigButton title="Take a photo" onPress={() => go('camera')} />
          <BigButton variant="ghost" title="Choose a photo" onPress={() => go('library')} />
          <BigButton variant="ghost" title="Choose a PDF" onPress={() => go('pdf')} />
        </>
      )}
    </Screen>
  );
}

const FORMS = { Receipt: '/new/receipt', Bill: '/new/bill', 'Money in': '/new/money-in' } as const;

/** A paper that couldn't be read is typed in. Of a PDF nothing is kept. */
async function byHand(reason: string, photo?: string): Promise<PaperForm> {
  const words = `${reason} Fill it in yourself${photo ? " — the photo's kept" : ''}.`;
  const form = await choose("Couldn't read it", words, ['Receipt', 'Bill', 'Money in']);
  const params = photo && form !== 'Money in' ? { photo } : undefined;
  return { pathname: FORMS[form], params };
}

function Progress() {
  const [began] = useState(() => Date.now());
  const per = useSeemsDone(began);
  return (
    <View style={styles.progress}>
      <BigNumber>{`${per}%`}</BigNumber>
      <View role="progressbar" aria-valuenow={per} aria-label="Tovo is reading it…" style={styles.track}>
        <View style={[styles.bar, { width: `${per}%` }]} />
      </View>
      <Live role="status">
        <Body>Tovo is reading it…</Body>
      </Live>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  card: { alignItems: 'center', gap: 10, paddingVertical: 24 },
  words: { textAlign: 'center' },
  progress: { alignItems: 'center', gap: 12, paddingVertical: 20 },
  track: { width: '70%', height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: colors.track },
  bar: { height: 8, backgroundColor: colors.ink },
});
