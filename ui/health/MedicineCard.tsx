import { StyleSheet } from 'react-native';
import { openLink } from '@/lib/device/links';
import type { Medicine } from '@/lib/health/medicineInHand';
import { medicineWords } from '@/lib/health/medicineWords';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** What the official list says of a medicine; nothing until it has been found there. */
export function MedicineCard({ medicine, milkMatters }: { medicine: Medicine; milkMatters: boolean }) {
  const words = medicineWords(medicine, milkMatters);
  if (!words) return null;
  const { title, about, withdrawal, notes, unlicensed, labelSays, source, link } = words;
  return (
    <Card style={styles.card}>
      <Body style={styles.title}>{title}</Body>
      {about ? <Body>{about}</Body> : null}
      {withdrawal ? <Body style={styles.withdrawal}>{withdrawal}</Body> : null}
      {notes.map((note) => (
        <Body key={note}>{note}</Body>
      ))}
      {unlicensed ? <Body style={[styles.title, styles.warning]}>{unlicensed}</Body> : null}
      {labelSays ? <Body style={styles.warning}>{labelSays}</Body> : null}
      <Body style={styles.source}>{source}</Body>
      {link ? <LinkLine title="See the official sheet" onPress={() => openLink(link).catch(() => {})} /> : null}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 6, marginBottom: 18 },
  title: { fontWeight: '700', color: colors.ink },
  withdrawal: { color: colors.ink },
  warning: { color: colors.twine },
  source: { color: colors.flint },
});
