import { Pressable, StyleSheet } from 'react-native';
import { copyAndTell } from '@/ui/copyAndTell';
import { Card } from '@/ui/kit/Card';
import { Body, Label, Mono, Text } from '@/ui/kit/text';
import { usePress } from '@/ui/kit/usePress';
import { colors, radius, touch } from '@/ui/theme';

const ABOUT =
  "Give this to anyone who works for you. They install Tavrel, tap More › Farm settings › Work on someone else's farm, type the code and their name — and their hours land here for you to approve. They see their own hours and nothing else: not the stock, not the money, not what anyone is paid.";

/** The code that staff join the farm by, to hand on. */
export function StaffCodeCard({ code }: { code: string }) {
  const copy = usePress(() => copyAndTell(code, `${code} — send it to them however you like.`));
  return (
    <Card style={styles.card}>
      <Label>Your staff code</Label>
      <Body>{ABOUT}</Body>
      <Pressable
        role="button"
        aria-label={`${code} Copy`}
        onPress={() => copy()}
        style={({ pressed }) => [styles.box, pressed && styles.pressed]}
      >
        <Mono style={styles.code}>{code}</Mono>
        <Text style={styles.copy}>Copy</Text>
      </Pressable>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  box: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 12,
    minHeight: touch.min,
    paddingHorizontal: 16,
    paddingVertical: 8,
    backgroundColor: colors.well,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
  },
  pressed: { opacity: 0.85 },
  code: { fontWeight: '700', fontSize: 24, letterSpacing: 4, color: colors.ink },
  copy: { fontWeight: '700', fontSize: 16, color: colors.pasture, textDecorationLine: 'underline' },
});
