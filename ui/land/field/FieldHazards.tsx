import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { addHazard, addTyped, HAZARD_PRESETS, removeHazard } from '@/lib/land/field/fieldForm';
import { findHazard, hazardItems, type HazardItem } from '@/lib/store/land/hazards';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { ListCard } from '@/ui/kit/ListCard';
import { Body, Label, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { takeOut } from '@/ui/trySave';
import type { EditedField } from './useFieldEdits';

/** What to watch out for on a field: each hazard can be marked on the map. */
export function FieldHazards({ field: { id }, hazards, typed, edit, save }: EditedField) {
  const offered = HAZARD_PRESETS.filter((preset) => !hazards.some(({ label }) => label.startsWith(preset)));
  /** The drawing screen finds a hazard by its place in the stored list. */
  const mark = async (hazard: HazardItem) => {
    const saved = await save();
    const stored = saved ? hazardItems(saved) : [];
    const found = findHazard(hazard, hazards, stored);
    if (!found) return;
    router.push({ pathname: '/field-draw', params: { id, mode: 'hazard', h: String(stored.indexOf(found)) } });
  };
  return (
    <View style={styles.block}>
      <Label>Watch out for</Label>
      {hazards.length > 0 && (
        <View style={styles.list}>
          <ListCard>
            {hazards.map((hazard, i) => {
              const isMarked = !!(hazard.at ?? hazard.line);
              const way = isMarked ? 'Move' : 'Mark on map';
              return (
                <View key={i} style={styles.hazard}>
                  <View>
                    <Body style={styles.name}>{`⚠ ${hazard.label}`}</Body>
                    <Small>{isMarked ? 'On the map' : 'Not on the map yet'}</Small>
                  </View>
                  <Pair>
                    <BigButton
                      half
                      variant="ghost"
                      title={way}
                      aria-label={`${way}: ${hazard.label}`}
                      onPress={() => mark(hazard)}
                    />
                    <BigButton
                      half
                      variant="ghost"
                      title="Remove"
                      aria-label={`Remove: ${hazard.label}`}
                      onPress={() => takeOut(() => edit((was) => removeHazard(was, hazard, hazards)))}
                    />
                  </Pair>
                </View>
              );
            })}
          </ListCard>
        </View>
      )}
      <Chips
        options={offered.map((preset) => ({ key: preset, label: `+ ${preset}` }))}
        onChange={(preset) => edit((was) => addHazard(was, preset))}
      />
      <Field
        label="Or say where it is"
        placeholder="Power line across the north end"
        returnKeyType="done"
        value={typed}
        onChangeText={(text) => edit((was) => ({ ...was, typed: text }))}
        onSubmitEditing={() => edit(addTyped)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  block: { marginBottom: 0 },
  list: { marginTop: 8 },
  hazard: { gap: 10, padding: 16 },
  name: { fontWeight: '700', color: colors.ink },
});
