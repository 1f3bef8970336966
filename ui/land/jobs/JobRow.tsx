import { StyleSheet, View } from 'react-native';
import { listedJob } from '@/lib/land/jobs/jobTexts';
import type { ListedJob } from '@/lib/land/jobs/readJobs';
import { Row } from '@/ui/kit/Row';
import { Mono, Small, Text } from '@/ui/kit/text';

/** A job in the list of all that were sent. */
export function JobRow({ job, fields, reply, onPress }: ListedJob & { onPress: () => unknown }) {
  const { title, sub, state } = listedJob(job, fields, reply);
  return (
    <Row
      title={
        <View>
          <Text style={styles.title}>{title}</Text>
          <Small>{sub}</Small>
          {job.ref && <Mono>{job.ref}</Mono>}
        </View>
      }
      value={reply ? state : state && <Small>{state}</Small>}
      onPress={onPress}
    />
  );
}

const styles = StyleSheet.create({ title: { fontWeight: '800', fontSize: 17 } });
