import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FILLS, readCapacity } from '@/lib/land/building';
import { BUILDING_TYPES, buildingTypeOf } from '@/lib/store/land/buildings';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { Label } from '@/ui/kit/text';
import { BuildingHazards } from './BuildingHazards';
import type { EditedField } from '../field/useFieldEdits';

/** What the farmer says of a building. */
export function BuildingDetails(form: EditedField) {
  const { field, changed, change } = form;
  const { name, capacity, fillPct, notes } = field;
  const type = buildingTypeOf(field.buildingType);
  const [typed, setTyped] = useState('');
  return (
    <View>
      <Field
        label="Name"
        autoCapitalize="words"
        autoCorrect={false}
        value={name}
        onChangeText={(text) => change({ name: text })}
      />
      <Label>What it is</Label>
      <View style={styles.chips}>
        <Chips options={BUILDING_TYPES} value={type.key} onChange={(key) => change({ buildingType: key })} />
      </View>
      {type.unit && (
        <Field
          label={`How much it holds (${type.unit})`}
          keyboardType="decimal-pad"
          value={changed.capacity === undefined ? String(capacity ?? '') : typed}
          onChangeText={(text) => {
            setTyped(text);
            change({ capacity: readCapacity(text) });
          }}
        />
      )}
      {type.store && (
        <>
          <Label>How full is it now?</Label>
          <View style={styles.chips}>
            <Chips options={FILLS} value={String(fillPct)} onChange={(key) => change({ fillPct: Number(key) })} />
          </View>
        </>
      )}
      <BuildingHazards {...form} />
      <Field
        multiline
        label="Notes"
        placeholder="Anything staff or a contractor should know"
        value={notes ?? ''}
        onChangeText={(text) => change({ notes: text || null })}
      />
    </View>
  );
}

const styles = StyleSheet.create({ chips: { marginBottom: 8 } });
