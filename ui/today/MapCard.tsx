import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { savedLook } from '@/lib/land/look';
import { listFields } from '@/lib/store/land/fields';
import { cardLook } from '@/ui/kit/Card';
import { Chevron } from '@/ui/kit/Chevron';
import { Control } from '@/ui/kit/Control';
import { Heading, Small } from '@/ui/kit/text';
import { useRecords } from '@/ui/useRecords';

const fieldsAndLook = async () => ({ fields: await listFields(), look: await savedLook() });

/** The way to the farm map, or to bringing the fields in where there are none. */
export function MapCard() {
  const { data, coming } = useRecords(fieldsAndLook);
  const hasFields = Boolean(data?.fields.length || coming); // those that are still to come must not be brought in twice
  return (
    <Control label="Farm map" onPress={() => router.push(hasFields ? '/map' : '/field-import')} style={styles.card}>
      <View aria-hidden style={styles.words}>
        <Heading>Farm map</Heading>
        <Small numberOfLines={2} style={styles.line}>
          {hasFields
            ? data?.look?.headline || 'Your fields, who’s grazing where, jobs for contractors'
            : 'Put your fields on the map: bring them in from the RPA in a minute'}
        </Small>
      </View>
      <Chevron />
    </Control>
  );
}

const styles = StyleSheet.create({
  card: {
    ...cardLook,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 16,
    overflow: 'hidden',
  },
  words: { flex: 1 },
  line: { marginTop: 2 },
});
