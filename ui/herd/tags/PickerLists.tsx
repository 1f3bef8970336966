import { memo, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { isHere } from '@/lib/herd/register/register';
import { offByList } from '@/lib/herd/tags/picking';
import { aboutUntagged } from '@/lib/herd/tags/untagged';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { RowsBox } from '@/ui/kit/ListBox';
import { Row } from '@/ui/kit/Row';
import { Settling } from '@/ui/kit/Settling';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Heading } from '@/ui/kit/text';

type Props = {
  picked: readonly AnimalRecord[];
  /** What else the search found. */
  matches: readonly AnimalRecord[];
  /** Said where both are empty. */
  hint: string;
  /** Drawn under a picked animal's row. */
  renderPicked?: (animal: AnimalRecord) => ReactNode;
  onPress: (id: string) => void;
};

/** The animals that are picked, and those that can be. */
export const PickerLists = memo(function PickerLists({ picked, matches, hint, renderPicked, onPress }: Props) {
  return (
    <Settling style={styles.lists} moved={picked.length}>
      {picked.length > 0 && (
        <>
          <Heading>Picked — check these</Heading>
          <RowsBox rows={picked}>
            {(animal) => (
              <>
                <PickerRow picked animal={animal} onPress={onPress} />
                {renderPicked?.(animal)}
              </>
            )}
          </RowsBox>
        </>
      )}
      {picked.length > 0 && matches.length > 0 && <Heading>Matches</Heading>}
      {matches.length > 0 && (
        <RowsBox rows={matches}>{(animal) => <PickerRow picked={false} animal={animal} onPress={onPress} />}</RowsBox>
      )}
      {!picked.length && !matches.length && hint ? <Body>{hint}</Body> : null}
    </Settling>
  );
});

type RowProps = { animal: AnimalRecord; picked: boolean; onPress: (id: string) => void };

/** An animal to pick, drawn again only when something on it changes. */
export const PickerRow = memo(function PickerRow({ animal, picked, onPress }: RowProps) {
  return (
    <Row
      title={<TagNo tag={animalLabel(animal)} picked={picked} />}
      sub={[isHere(animal) ? '' : offByList(), ...aboutUntagged(animal), animal.groupName, animal.breed]
        .filter(Boolean)
        .join(' · ')}
      picked={picked}
      onPress={() => onPress(animal.id)}
    />
  );
});

const styles = StyleSheet.create({ lists: { gap: 12 } });
