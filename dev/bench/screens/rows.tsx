import { View } from 'react-native';
import { select } from '@/lib/store/db';
import { Text } from '@/ui/kit/text';
import { useRecords } from '@/ui/useRecords';

const thirty = () => select<{ id: string; tag: string }>(undefined, 'SELECT id, tag FROM animals LIMIT 30');

/** The least that a screen with records can do: it opens the farm and shows thirty rows. */
export default function Rows() {
  const { data = [] } = useRecords(thirty);
  return (
    <View aria-label={`${data.length} rows`}>
      {data.map(({ id, tag }) => (
        <Text key={id}>{tag}</Text>
      ))}
    </View>
  );
}
