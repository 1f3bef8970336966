import { StyleSheet, View } from 'react-native';
import { shareMedicineBook } from '@/lib/health/medicineBook';
import { medicineBook } from '@/lib/store/health/treatments';
import { TreatmentCard } from '@/ui/health/TreatmentCard';
import { BigButton } from '@/ui/kit/BigButton';
import { Empty } from '@/ui/kit/Empty';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Body } from '@/ui/kit/text';
import { tellFailure } from '@/ui/tellFailure';
import { useRecords } from '@/ui/useRecords';

/** Every treatment recorded, and the whole book as a file for the farm-assurance assessor. */
export default function MedicineBook() {
  const records = useRecords(medicineBook);
  const book = records.data;
  return (
    <ListScreen
      records={records}
      header={
        <View style={styles.header}>
          <Body>
            Every entry carries the fields the regulations require — product, batch, date, dose, withdrawal, animal.
            Kept five years.
          </Body>
          {!!book?.length && (
            <BigButton
              variant="ghost"
              title="Export for the assessor"
              onPress={() => shareMedicineBook(book).catch((error) => tellFailure("Couldn't make the file", error))}
            />
          )}
        </View>
      }
      empty={<Empty icon="syringe">Nothing in the book yet. Record a treatment and it files itself here.</Empty>}
    >
      {(given) => <TreatmentCard given={given} />}
    </ListScreen>
  );
}

const styles = StyleSheet.create({ header: { gap: 14, marginBottom: 14 } });
