import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { when } from '@/lib/base/when';
import { aboutUntagged } from '@/lib/herd/tags/untagged';
import { assuranceFor } from '@/lib/store/health/assurance';
import { ageLabel } from '@/lib/store/herd/ages';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { kindLabel } from '@/lib/store/herd/kinds';
import { openAnimal } from '@/ui/herd/herdLook';
import { Icon } from '@/ui/icons';
import { Row, RowArrow } from '@/ui/kit/Row';
import { TagNo } from '@/ui/kit/TagNo';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = {
  animal: AnimalRecord;
  /** The farm is in an assurance scheme. */
  farmAssured: boolean;
  /** While it is in a withdrawal, what is said of that. */
  held?: string;
  /** Left out where a press opens the animal. */
  picked?: boolean;
  onPress: (id: string) => void;
};

const STATUS: Record<string, string> = { on_farm: 'On farm', moved_off: 'Moved off', dead: 'Dead' };

/** An animal of the register's list. It is drawn again only when something on it changes. */
export const AnimalRow = memo(function AnimalRow({ animal, farmAssured, held, picked, onPress }: Props) {
  const { id, species, breed, groupName, dob, status } = animal;
  const picking = picked !== undefined;
  const label = animalLabel(animal);
  const kind = animal.tag ? [kindLabel(animal)] : aboutUntagged(animal);
  const about = [breed, ...kind, groupName].filter(Boolean).join(' · ') || species;
  const assured = farmAssured && status === 'on_farm' ? assuranceFor(animal) : null;
  return (
    <Row
      card
      icon={<Icon name={species === 'cattle' ? 'cow' : 'sheep'} size={26} />}
      title={<TagNo tag={label} picked={picked} />}
      sub={[about, ageLabel(dob)]}
      warning={[assured?.daysLeft ? `Farm assured ${when(assured.daysLeft)}` : null, held ?? null]}
      value={!picking && <Text style={[styles.status, status === 'on_farm' && styles.here]}>{STATUS[status]}</Text>}
      picked={picked}
      onPress={() => onPress(id)}
      end={picking && <RowArrow label={`Open ${label}`} onPress={() => openAnimal(id)} />}
    />
  );
});

const styles = StyleSheet.create({
  status: { fontWeight: '700', fontSize: 13, color: colors.flint },
  here: { color: colors.pasture },
});
