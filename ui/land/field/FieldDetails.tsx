import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { LAND_USES, SOILS } from '@/lib/store/land/fields';
import { BigButton } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { named } from '@/ui/kit/named';
import { Label } from '@/ui/kit/text';
import { FieldFacts } from './FieldFacts';
import { FieldHazards } from './FieldHazards';
import type { EditedField } from './useFieldEdits';

/** What the farmer says of a field. */
export function FieldDetails(form: EditedField) {
  const { field, change, save } = form;
  const { id, name, landUse, crop, soil, gateLat, notes, stockOutUntil } = field;
  const isCrop = landUse === 'crop';
  const showGate = async () => {
    if (await save()) router.push({ pathname: '/field-draw', params: { id, mode: 'gate' } });
  };
  return (
    <View>
      <Field
        label="Name"
        autoCapitalize="words"
        autoCorrect={false}
        value={name}
        onChangeText={(typed) => change({ name: typed })}
      />
      <Label>Used for</Label>
      <View style={styles.chips}>
        <Chips options={LAND_USES} value={landUse} onChange={(key) => change({ landUse: key })} />
      </View>
      <Field
        label={isCrop ? 'What’s growing' : 'Grass or crop (optional)'}
        placeholder={isCrop ? 'Winter wheat' : 'Permanent pasture'}
        value={crop ?? ''}
        onChangeText={(typed) => change({ crop: typed || null })}
      />
      <Label>Soil</Label>
      <View style={styles.chips}>
        <Chips options={SOILS.map(named)} value={soil} onChange={(key) => change({ soil: key })} />
      </View>
      <Label style={styles.label}>Gate for contractors</Label>
      <BigButton
        variant="ghost"
        title={gateLat === null ? 'Show where the gate is' : 'Move the gate'}
        onPress={showGate}
        style={styles.under}
      />
      <FieldFacts id={id} />
      <FieldHazards {...form} />
      <Field
        multiline
        label="Notes"
        placeholder="Anything a contractor or staff should know"
        value={notes ?? ''}
        onChangeText={(typed) => change({ notes: typed || null })}
      />
      <DateField
        label="Keep stock out until (optional)"
        value={stockOutUntil}
        onChange={(day) => change({ stockOutUntil: day })}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  chips: { marginBottom: 8 },
  label: { marginBottom: 8 },
  under: { marginBottom: 18 },
});
