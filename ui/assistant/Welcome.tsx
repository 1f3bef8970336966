import { router } from 'expo-router';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Chip } from '@/ui/kit/Chip';
import { pageWide, scrolling } from '@/ui/kit/Frame';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Slab } from '@/ui/kit/text';
import { usePress } from '@/ui/kit/usePress';

const OFFERED = ['How many finishers have I got?', "What's in withdrawal right now?", 'What did I spend this month?'];

type Props = { busy: boolean; onAsk: (question: string) => unknown };

/** Stands where nothing has been said yet. */
export function Welcome({ busy, onAsk }: Props) {
  const press = usePress(onAsk);
  return (
    <ScrollView {...scrolling} automaticallyAdjustKeyboardInsets={false} contentContainerStyle={styles.page}>
      <Slab role="heading">What can I help with?</Slab>
      <Body>
        Ask about your stock, your fields, your medicine book or your money. Send a photo of a label, a receipt or an
        animal. Tell him things, and he remembers.
      </Body>
      <LinkLine title="What Tovo knows about your farm" onPress={() => router.push('/tovo-notes')} />
      <View style={[styles.chips, busy && styles.busy]}>
        {OFFERED.map((question) => (
          <Chip key={question} label={question} on={false} disabled={busy} onPress={() => press(question)} />
        ))}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { ...pageWide, padding: 20, gap: 10 },
  chips: { alignItems: 'flex-start', gap: 10 },
  busy: { opacity: 0.6 },
});
