import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { RECORD_LABEL, type RecordKind } from '@/lib/records/kinds';
import { Icon, type IconName } from '@/ui/icons';
import { Control } from '@/ui/kit/Control';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { ListCard } from '@/ui/kit/ListCard';
import { Label, Text } from '@/ui/kit/text';
import { colors, radius, touch } from '@/ui/theme';

const KINDS: readonly (readonly [kind: RecordKind, icon: IconName, about: string])[] = [
  ['register', 'ledger', 'Every beast on the holding, kept 10 years'],
  ['administration', 'syringe', 'Every medicine given, who gave it and why'],
  ['purchase', 'bottle', 'Every medicine bought, with batch and expiry'],
  ['disposal', 'bottle', 'Out-of-date and left-over medicines, and where they went'],
  ['fallen', 'fallen', 'Where each carcass went, and who took it'],
  ['visitors', 'signpost', "Who's been on, when and why"],
  ['tickets', 'receipt', 'Feed and fuel that came onto the farm'],
  ['seed', 'seedling', 'Seed bought, with lot number and dressing'],
  ['fertiliser', 'wheat', 'Fertiliser bought, with its N-P-K'],
  ['spray', 'rain', 'Sprays bought, with MAPP numbers'],
];

type Props = {
  /** Left out until they are known. */
  counts?: Record<RecordKind, number>;
  /** The farm's records are still on their way: that there are none of a kind says nothing yet. */
  coming: boolean;
  /** The records that an assessor would find gaps in. */
  gaps: Partial<Record<RecordKind, boolean>>;
  /** The record whose PDF is being made. */
  busy: RecordKind | null;
  onOpen: (kind: RecordKind) => void;
  onView: (kind: RecordKind) => unknown;
};

/** The assurance records, each with how many entries it has and a way to its PDF. */
export function RecordKinds({ counts, coming, gaps, busy, onOpen, onView }: Props) {
  const large = useLargeText();
  const wide = [styles.wide, wordWide, large && styles.line];
  return (
    <ListCard>
      <View style={[styles.row, styles.head]}>
        <Label style={styles.wide}>Record</Label>
        <Label>Entries</Label>
        <View style={styles.viewRoom} />
      </View>
      {KINDS.map(([kind, icon, about]) => {
        const title = RECORD_LABEL[kind];
        const count = coming && !counts?.[kind] ? undefined : counts?.[kind];
        return (
          <View key={kind} style={styles.row}>
            <Control
              label={`${title}, ${count ?? 'not counted'}. ${about}`}
              onPress={() => onOpen(kind)}
              style={[styles.main, wide]}
            >
              <Icon name={icon} size={24} />
              <View style={[styles.wide, wordWide]}>
                <View style={styles.top}>
                  <View style={wide}>
                    <Text style={styles.title}>{title}</Text>
                  </View>
                  <Text style={[styles.count, gaps[kind] && styles.amber]}>{count ?? '—'}</Text>
                </View>
                <Text style={styles.about}>{about}</Text>
              </View>
            </Control>
            <Pressable
              role="button"
              aria-label={`View ${title}`}
              disabled={!!busy}
              onPress={() => onView(kind)}
              style={({ pressed }) => [styles.view, (pressed || (busy && busy !== kind)) && styles.faint]}
            >
              {busy === kind ? (
                <ActivityIndicator size="small" color={colors.bg} />
              ) : (
                <Text style={styles.viewWord}>View</Text>
              )}
            </Pressable>
          </View>
        );
      })}
    </ListCard>
  );
}

const VIEW = { minWidth: 62, marginLeft: 'auto' } as const;

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: 10,
    paddingHorizontal: 14,
    paddingVertical: 10,
  },
  head: { backgroundColor: colors.well },
  main: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: touch.min },
  wide: { flex: 1 },
  line: { flexBasis: '100%' },
  top: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  title: { fontWeight: '800', fontSize: 15 },
  count: { marginLeft: 'auto', fontWeight: '800', fontSize: 15, fontVariant: ['tabular-nums'] },
  amber: { color: colors.twine },
  about: { marginTop: 1, fontSize: 12.5, color: colors.flint },
  viewRoom: VIEW,
  view: {
    ...VIEW,
    minHeight: touch.min,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: radius.control,
    backgroundColor: colors.ink,
  },
  faint: { opacity: 0.6 },
  viewWord: { fontWeight: '800', fontSize: 14, color: colors.bg },
});
