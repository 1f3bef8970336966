import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { when } from '@/lib/base/when';
import { assuranceFor } from '@/lib/store/health/assurance';
import { ageLabel } from '@/lib/store/herd/ages';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { kindLabel } from '@/lib/store/herd/kinds';
import { Icon } from '@/ui/icons';
import { cardLook } from '@/ui/kit/Card';
import { TagNo } from '@/ui/kit/TagNo';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = {
  animal: AnimalRecord;
  /** The farm is in an assurance scheme. */
  farmAssured: boolean;
  withdrawnUntil?: string;
  /** Left out where a press opens the animal. */
  picked?: boolean;
  onPress: (id: string) => void;
};

const STATUS: Record<string, string> = { on_farm: 'On farm', moved_off: 'Moved off', dead: 'Dead' };

/** An animal of the register's list. It is drawn again only when something on it changes. */
export const AnimalRow = memo(function AnimalRow({ animal, farmAssured, withdrawnUntil, picked, onPress }: Props) {
  const { id, species, breed, groupName, dob, status } = animal;
  const picking = picked !== undefined;
  const about = [breed, kindLabel(animal), groupName].filter(Boolean).join(' · ') || species;
  const age = ageLabel(dob);
  const assured = farmAssured && status === 'on_farm' ? assuranceFor(animal) : null;
  return (
    <Pressable
      role={picking ? 'checkbox' : 'button'}
      aria-checked={picked}
      onPress={() => onPress(id)}
      style={({ pressed }) => [styles.row, picked && styles.picked, pressed && styles.pressed]}
    >
      {picking ? (
        <View style={[styles.box, picked && styles.ticked]}>
          {picked && <Icon name="tick" size={18} color={colors.bg} />}
        </View>
      ) : (
        <Icon name={species === 'cattle' ? 'cow' : 'sheep'} size={26} />
      )}
      <View style={styles.words}>
        <TagNo tag={animalLabel(animal)} />
        <Text style={styles.about}>{about}</Text>
        {age && <Text style={styles.about}>{age}</Text>}
        {assured?.daysLeft ? <Text style={styles.warning}>Farm assured {when(assured.daysLeft)}</Text> : null}
        {withdrawnUntil && <Text style={styles.warning}>In withdrawal until {withdrawnUntil}</Text>}
      </View>
      {!picking && <Text style={[styles.status, status === 'on_farm' && styles.here]}>{STATUS[status]}</Text>}
    </Pressable>
  );
});

const styles = StyleSheet.create({
  row: {
    ...cardLook,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 72,
    paddingVertical: 12,
    paddingHorizontal: 16,
  },
  picked: { backgroundColor: colors.lime },
  pressed: { opacity: 0.85 },
  box: {
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: colors.ink,
    borderRadius: 8,
  },
  ticked: { backgroundColor: colors.ink },
  words: { flex: 1 },
  about: { marginTop: 2, fontSize: 13.5, color: colors.inkSoft },
  warning: { marginTop: 2, fontWeight: '700', fontSize: 13.5, color: colors.twine },
  status: { flexShrink: 0, fontWeight: '700', fontSize: 13, color: colors.flint },
  here: { color: colors.pasture },
});
