import { router, useLocalSearchParams } from 'expo-router';
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { vibrate } from '@/lib/device/vibrate';
import { addCode, NO_CODES } from '@/lib/herd/tags/codesRead';
import { putScans } from '@/lib/herd/tags/scanned';
import { CodeScreen } from '@/ui/herd/tags/CodeScreen';
import { BigButton } from '@/ui/kit/BigButton';
import { Live } from '@/ui/kit/Live';
import { Body, Heading, Mono } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

const KINDS = ['code128', 'code39', 'code93', 'pdf417', 'datamatrix', 'qr', 'ean13', 'itf14', 'codabar'] as const;

/** Reads barcodes for as long as it is held over them, and hands their tags to the form that opened it. */
export default function ScanMany() {
  const { field = 'picker' } = useLocalSearchParams<{ field?: string }>();
  const read = useRef(NO_CODES); // several codes can be reported before the next drawing
  const [{ tags, unread }, show] = useState(NO_CODES);

  const add = (code: string) => {
    const before = read.current;
    read.current = addCode(before, code);
    if (read.current === before) return;
    if (read.current.unread === before.unread) vibrate(80);
    show(read.current);
  };
  const finish = () => {
    putScans(field, tags, unread);
    router.back();
  };

  return (
    <CodeScreen why="Tavrel needs the camera to read the barcodes." kinds={KINDS} onCode={add}>
      <Live>
        <Heading style={styles.light}>
          {tags.length ? `${tags.length} read` : 'Hold the phone over the barcodes'}
        </Heading>
      </Live>
      <Body style={styles.light}>Several at once is fine — move slowly across them. It buzzes for each new one.</Body>
      {tags.length > 0 && (
        <ScrollView style={styles.tags}>
          {[...tags].reverse().map((tag) => (
            <Mono key={tag} style={styles.tag}>
              {tag}
            </Mono>
          ))}
        </ScrollView>
      )}
      {unread.length > 0 && <Body numberOfLines={2} style={styles.dim}>{`Also saw: ${unread.join(' · ')}`}</Body>}
      <BigButton title={tags.length ? `Done — use ${tags.length}` : 'Cancel'} variant="ghost" onPress={finish} />
    </CodeScreen>
  );
}

const styles = StyleSheet.create({
  light: { color: colors.milkFixed },
  dim: { color: colors.flintD },
  tags: { maxHeight: 120, flexGrow: 0 },
  tag: { fontSize: 16, lineHeight: 24, color: colors.milkFixed },
});
