import { StyleSheet, View } from 'react-native';
import { packFor, REGIONS } from '@/lib/base/regions';
import type { MoveRuleSet } from '@/lib/store/herd/groupRules';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { Row } from '@/ui/kit/Row';
import { Hint, Label } from '@/ui/kit/text';
import { MoveTable } from './MoveTable';
import type { Settings } from './useSettings';

const UNITS = [
  { key: 'ac', label: 'Acres' },
  { key: 'ha', label: 'Hectares' },
] as const;

/** Where the farm is, its holding, and when its cattle move up. */
export function LivestockSettings({ settings, moves }: { settings: Settings; moves: MoveRuleSet }) {
  const { shown, edit, typed, picked } = settings;
  const { holding, livestock } = packFor(shown.region);
  return (
    <>
      <Label>Where the farm is</Label>
      <Chips options={REGIONS} {...picked('region')} />
      <Hint style={styles.hint}>
        Sets the rules the app works to: standstill, TB testing, closed periods, who movements are reported to.
      </Hint>
      <Label>Land in</Label>
      <View style={styles.units}>
        <Chips options={UNITS} {...picked('areaUnit')} />
      </View>
      <Field label={holding.label} placeholder={holding.placeholder} autoCorrect={false} {...typed('cph')} />
      <Field label="Fallen stock collector" placeholder="Who takes your dead stock" {...typed('collectorName')} />
      <Field
        label="Their phone number"
        placeholder="01632 960123"
        keyboardType="phone-pad"
        {...typed('collectorPhone')}
      />
      <Field
        multiline
        label="Holding address"
        placeholder={'Hill Farm\nKington\nHerefordshire'}
        {...typed('holdingAddress')}
      />
      <Row
        card
        title={`${livestock.assurance.name} assured holding`}
        value={shown.farmAssured ? 'Yes' : 'No'}
        onPress={() => edit(({ farmAssured = shown.farmAssured }) => ({ farmAssured: !farmAssured }))}
        style={styles.assured}
      />
      <MoveTable settings={settings} moves={moves} />
    </>
  );
}

const styles = StyleSheet.create({
  hint: { marginTop: 0, marginBottom: 18 },
  units: { marginBottom: 8 },
  assured: { marginBottom: 18 },
});
