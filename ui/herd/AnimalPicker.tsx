import { useState, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { breedsOf, groupsFor, isFiltered } from '@/lib/herd/register/register';
import { isGood } from '@/lib/herd/tags/picking';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { FilterChips } from '@/ui/herd/register/FilterChips';
import { PickerLists } from '@/ui/herd/tags/PickerLists';
import { usePicking, type Picking } from '@/ui/herd/tags/usePicking';
import { WandBox } from '@/ui/herd/tags/WandBox';
import { Icon } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { Control } from '@/ui/kit/Control';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { NoRows } from '@/ui/kit/NoRows';
import { Settling } from '@/ui/kit/Settling';
import { Body, Text } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

type Props = Picking & {
  /** The wizard's own button. */
  action?: ReactNode;
  /** Nobody need be picked to go on. */
  optional?: boolean;
  /** Drawn under a picked animal's row. */
  renderPicked?: (animal: AnimalRecord) => ReactNode;
  /** Offers to read cattle passports, where the region has them. */
  passports?: boolean;
  /** Offers filters, and to pick all that they leave. */
  bulk?: boolean;
  /** Where the animals were read from: until that is done there is nothing to pick from, and it's said why. */
  records?: Records<unknown>;
};

/** Picks the animals that a record is about: by the wand, by a part of the tag or by their passports. */
export const AnimalPicker = ({ records, ...picker }: Props) =>
  !records || picker.animals.length ? (
    <Picker {...picker} />
  ) : (
    <NoRows records={records}>
      <Picker {...picker} />
    </NoRows>
  );

function Picker({
  action,
  optional = false,
  renderPicked,
  passports: offered = true,
  bulk = true,
  ...picking
}: Omit<Props, 'records'>) {
  const { animals, onNotOnFarm, coming } = picking;
  const { way, takeWay, reading, line, filters, looking, here, showing, picked, matches, allPicked, ...does } =
    usePicking(picking);
  const [filtering, setFiltering] = useState(false);
  const passports = usePack().features.passports && offered;
  const filtered = isFiltered(filters);
  const wand = way === 'wand';
  const arriving = !!coming;

  // The next step would leave the photo unread.
  const onwards = action && reading ? <BigButton disabled title="Reading the photo…" variant="ghost" /> : action;

  if (!way) {
    return (
      <Settling moved={way} style={styles.parts}>
        <BigButton title="Use the EID wand" onPress={() => takeWay('wand')} />
        <BigButton
          title={passports ? 'Type the number or scan the passport' : 'Type the tag number'}
          variant="ghost"
          onPress={() => takeWay('typing')}
        />
        {picked.length > 0 && <Body>{picked.length} picked</Body>}
        {(picked.length > 0 || arriving || optional) && onwards}
        {picked.length > 0 && (
          <PickerLists picked={picked} matches={NONE} hint="" renderPicked={renderPicked} onPress={does.tap} />
        )}
      </Settling>
    );
  }

  const count = [
    !arriving && `${picked.length} picked`,
    looking && showing.length > 0 && showing.length < here.length && `showing ${showing.length} of ${here.length}`,
  ].filter(Boolean);
  const hint = looking
    ? 'Nothing matches that.'
    : !animals.length
      ? 'No animals on farm yet.'
      : wand
        ? 'Read each tag and it’s picked.'
        : `Type the last few numbers${passports ? ', or scan the passport' : ''}.`;
  return (
    <Settling moved={way} style={styles.parts}>
      <LinkLine
        title={wand ? 'Using the wand · change' : 'Typing or scanning · change'}
        onPress={() => takeWay(null)}
      />
      {passports && !wand && (
        <BigButton
          title={reading ? 'Reading…' : 'Scan or photograph the passport'}
          disabled={reading || (!animals.length && !onNotOnFarm)}
          onPress={does.readPassports}
        />
      )}
      <View style={styles.boxLine}>
        <WandBox
          key={does.boxNo}
          {...does.tagBox}
          autoFocus={!!does.tagBox.defaultValue}
          aria-label={wand ? 'Read the tags with the wand' : 'Type the tag number'}
          placeholder={wand ? 'Read the tags with the wand' : arriving ? 'Type a tag — UK…' : 'Type the tag number'}
          // A new tag is typed whole, with its letters.
          keyboardType={arriving && !wand ? 'default' : 'number-pad'}
          style={styles.box}
        />
        {wand && <WandButton onPress={does.readyWand} />}
      </View>
      <Live>{line ? <Body style={[styles.line, isGood(line) && styles.good]}>{line}</Body> : null}</Live>
      {bulk && !wand && (
        <BigButton
          title={filtering ? 'Hide filters' : filtered ? 'Filters on' : 'Filters'}
          variant={filtered ? 'primary' : 'ghost'}
          aria-expanded={filtering}
          onPress={() => setFiltering(!filtering)}
        />
      )}
      {bulk && filtering && (
        <FilterChips groups={groupsFor(here)} breeds={breedsOf(here)} filters={filters} onFilter={does.setFilters} />
      )}
      {bulk && looking && showing.length > 0 && (
        <Settling moved={allPicked}>
          <BigButton
            title={allPicked ? `Clear these ${showing.length}` : `Select all ${showing.length} showing`}
            variant="ghost"
            onPress={does.tapAll}
          />
        </Settling>
      )}
      {count.length > 0 && <Body>{count.join(' · ')}</Body>}
      {onwards}
      <PickerLists
        picked={picked}
        matches={matches}
        hint={arriving ? '' : hint}
        renderPicked={renderPicked}
        onPress={does.tap}
      />
    </Settling>
  );
}

const NONE: readonly AnimalRecord[] = [];

const WandButton = ({ onPress }: { onPress: () => void }) => (
  <Control label="Ready the wand again" onPress={onPress} style={styles.wand}>
    <Icon name="wand" size={22} />
    <Text aria-hidden style={styles.word}>
      Wand
    </Text>
  </Control>
);

const styles = StyleSheet.create({
  parts: { gap: 12 },
  boxLine: { flexDirection: 'row', gap: 10 },
  box: { flex: 1, minWidth: 0, paddingHorizontal: 12, fontSize: 16 },
  line: { fontWeight: '700', color: colors.twine },
  good: { color: colors.pasture },
  wand: {
    minWidth: 64,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 4,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
  },
  word: { fontWeight: '800', fontSize: 13 },
});
