import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { listMilk } from '@/lib/store/money/milk';
import { Costings } from '@/ui/dairy/Costings';
import { StatementRow } from '@/ui/dairy/StatementRow';
import { StatementToCheck } from '@/ui/dairy/StatementToCheck';
import { BigButton } from '@/ui/kit/BigButton';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Heading, Hint, Small } from '@/ui/kit/text';
import { useRecords } from '@/ui/useRecords';

/** The milk sold month by month, and what a dairy costings adviser asks for. */
export default function Milk() {
  const statements = useRecords(listMilk);
  const toCheck = statements.data?.filter(({ confirmed }) => confirmed === 0) ?? [];
  const confirmed = statements.data?.filter(({ confirmed }) => confirmed !== 0);
  return (
    <ListScreen
      card
      records={{ ...statements, data: confirmed }}
      empty="None yet. Add last month's and the milk price a litre shows here."
      header={
        <View style={styles.header}>
          <BigButton title="Add a milk statement" onPress={() => router.push('/new/upload')} />
          <Small>
            Photograph it or pick the PDF. Statements emailed to your Tavrel address are read for you and wait below to
            be checked.
          </Small>
          {toCheck.length > 0 && <Heading style={styles.heading}>{`To check · ${toCheck.length}`}</Heading>}
          {toCheck.map((statement) => (
            <StatementToCheck key={statement.id} statement={statement} />
          ))}
          <Costings />
          <Heading style={styles.heading}>Statements</Heading>
        </View>
      }
      footer={!!confirmed?.length && <Hint>Press and hold a month to delete it.</Hint>}
    >
      {(statement) => <StatementRow statement={statement} />}
    </ListScreen>
  );
}

const styles = StyleSheet.create({
  header: { gap: 12, marginBottom: 12 },
  heading: { marginTop: 12 },
});
