import { View } from 'react-native';
import { BUILDING_HAZARDS } from '@/lib/land/building';
import { addHazard, removeHazard } from '@/lib/land/field/fieldForm';
import { Chips } from '@/ui/kit/Chips';
import { ListCard } from '@/ui/kit/ListCard';
import { RemoveLine } from '@/ui/kit/RemoveLine';
import { Row } from '@/ui/kit/Row';
import { Label } from '@/ui/kit/text';
import type { EditedField } from '../field/useFieldEdits';

/** What to watch out for at a building. */
export function BuildingHazards({ hazards, edit }: EditedField) {
  const offered = BUILDING_HAZARDS.filter((preset) => !hazards.some(({ label }) => label === preset));
  return (
    <View>
      <Label style={{ marginBottom: 8 }}>Watch out for</Label>
      {hazards.length > 0 && (
        <ListCard>
          {hazards.map((hazard, i) => (
            <Row
              key={i}
              title={`⚠ ${hazard.label}`}
              end={
                <RemoveLine
                  label={`Remove: ${hazard.label}`}
                  onPress={() => edit((was) => removeHazard(was, hazard, hazards))}
                />
              }
              style={{ paddingRight: 16 }}
            />
          ))}
        </ListCard>
      )}
      <Chips
        options={offered.map((preset) => ({ key: preset, label: `+ ${preset}` }))}
        onChange={(preset) => edit((was) => addHazard(was, preset))}
      />
    </View>
  );
}
