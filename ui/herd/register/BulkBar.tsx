import { ScrollView, StyleSheet } from 'react-native';
import { applyCameAssured, applyFemaleType, applyGroup, applyMaleType, marksFor } from '@/lib/herd/register/marks';
import { groupsFor, UNGROUPED } from '@/lib/herd/register/register';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { ChipRow } from '@/ui/kit/ChipRow';
import { pageWide } from '@/ui/kit/Frame';
import { named } from '@/ui/kit/named';
import { useSettling } from '@/ui/kit/useSettling';
import { colors } from '@/ui/theme';

type Props = {
  /** Every picked animal, also those that the list doesn't show just now. */
  picked: readonly AnimalRecord[];
  farmAssured: boolean;
  /** Runs one of the marks; it gives the line that says what was done. */
  onMark: (mark: (ids: string[]) => Promise<string>) => Promise<void>;
};

/** What to do with the picked animals. */
export function BulkBar({ picked, farmAssured, onMark }: Props) {
  const settling = useSettling();
  const { males, females, boughtIn } = marksFor(picked, farmAssured);
  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={[styles.bar, settling]} contentContainerStyle={styles.rows}>
      <ChipRow
        scroll
        label={`Put ${picked.length} into`}
        options={[...groupsFor(picked), UNGROUPED].map(named)}
        onPress={(group) => onMark((ids) => applyGroup(ids, group === UNGROUPED ? null : group))}
      />
      {males && (
        <ChipRow
          label="Or mark them"
          options={[
            { key: 'bull', label: 'Bulls' },
            { key: 'steer', label: 'Steers' },
          ]}
          onPress={(kind) => onMark((ids) => applyMaleType(ids, kind))}
        />
      )}
      {boughtIn && (
        <ChipRow
          label="Came from a farm-assured farm?"
          options={[
            { key: 'yes', label: 'Yes — already assured' },
            { key: 'no', label: 'No — count the 90 days' },
          ]}
          onPress={(answer) => onMark((ids) => applyCameAssured(ids, answer === 'yes'))}
        />
      )}
      {females && (
        <ChipRow
          label="Or mark them"
          options={[
            { key: 'cow', label: 'Cows' },
            { key: 'heifer', label: 'Heifers' },
          ]}
          onPress={(kind) => onMark((ids) => applyFemaleType(ids, kind))}
        />
      )}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  // Where the phone's text is large it scrolls, and leaves the list half the screen.
  bar: {
    flexGrow: 0,
    flexShrink: 0,
    maxHeight: '50%',
    backgroundColor: colors.bg,
    borderTopWidth: 1,
    borderTopColor: colors.edge,
  },
  // The Record tab stands out above the tab bar.
  rows: { ...pageWide, gap: 12, paddingHorizontal: 20, paddingTop: 14, paddingBottom: 40 },
});
