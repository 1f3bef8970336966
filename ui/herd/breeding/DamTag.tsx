import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import type { BirthAnswers } from '@/lib/herd/breeding/birth';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { TagField } from '@/ui/herd/tags/TagField';
import { BigButton } from '@/ui/kit/BigButton';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Settling } from '@/ui/kit/Settling';
import { takeOut } from '@/ui/trySave';
import { usePack } from '@/ui/useRegion';
import { MotherPicks } from './MotherPicks';

type Props = {
  way: BirthAnswers['way'];
  onWay: (way: BirthAnswers['way']) => void;
  tag: string;
  onTag: (tag: string) => void;
  /** None until they are read. */
  mothers?: readonly AnimalRecord[];
};

/** Asks for the mother of a calf. */
export function DamTag({ way, onWay, tag, onTag, mothers }: Props) {
  const { passports } = usePack().features;
  if (!way) {
    return (
      <Settling moved={way} style={styles.ways}>
        <BigButton title="Use the EID wand" onPress={() => onWay('wand')} />
        <BigButton
          title={passports ? 'Type her number or scan her passport' : 'Type her number'}
          variant="ghost"
          onPress={() => onWay('hand')}
        />
      </Settling>
    );
  }
  const byHand = way === 'hand';
  return (
    <Settling moved={way}>
      <LinkLine
        title={byHand ? 'Typing or scanning · change' : 'Using the wand · change'}
        onPress={() => onWay(null)}
      />
      <TagField
        label="Dam's tag"
        placeholder={byHand ? 'Last few numbers, e.g. 311' : 'Read her tag with the wand'}
        autoFocus={!byHand}
        value={tag}
        onChange={onTag}
      />
      {mothers && <MotherPicks typed={tag} mothers={mothers} onPick={(picked) => takeOut(() => onTag(picked))} />}
      {byHand && passports && (
        <BigButton title="Scan her passport" variant="ghost" onPress={() => router.push('/scan?field=dam')} />
      )}
    </Settling>
  );
}

const styles = StyleSheet.create({ ways: { gap: 12 } });
