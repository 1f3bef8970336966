import { router, useLocalSearchParams } from 'expo-router';
import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { putScan } from '@/lib/herd/tags/scanned';
import { CodeScreen } from '@/ui/herd/tags/CodeScreen';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { usePack } from '@/ui/useRegion';

const KINDS = ['code128', 'code39', 'qr', 'ean13', 'datamatrix'] as const;

/** Reads one barcode for the form that opened it. */
export default function Scan() {
  const { field = 'tag' } = useLocalSearchParams<{ field?: string }>();
  const done = useRef(false);
  const barcode = usePack().features.passports ? 'passport barcode' : 'barcode';
  const read = (code: string) => {
    const text = code.trim();
    if (done.current || !text) return;
    done.current = true;
    putScan(field, text);
    router.back();
  };
  return (
    <CodeScreen why={`Tavrel needs the camera to read the ${barcode}.`} kinds={KINDS} onCode={read}>
      <Body style={styles.hint}>{`Hold the ${barcode} in view — it reads itself.`}</Body>
    </CodeScreen>
  );
}

const styles = StyleSheet.create({ hint: { textAlign: 'center', fontWeight: '700', color: colors.milkFixed } });
