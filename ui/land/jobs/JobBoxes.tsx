import { StyleSheet, View } from 'react-native';
import { exampleFor } from '@/lib/land/jobs/jobTexts';
import { taskOf, TASKS } from '@/lib/store/land/jobTasks';
import { Chips } from '@/ui/kit/Chips';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { Label } from '@/ui/kit/text';
import { NOTE_EXAMPLE } from './CheckAndSend';
import type { EditedJob } from './useJob';

/** What is to be done, when and for how much. */
export function JobBoxes({ job, details, edit }: EditedJob) {
  const { typed, what = '', product = '', price = '', notes = '' } = details;
  const { dueFrom, dueTo } = job;
  const task = taskOf(job.task);
  return (
    <View>
      {typed ? (
        <Field multiline label="What’s the job?" value={what} onChangeText={(text) => edit({ what: text })} />
      ) : (
        <>
          <Label>What's the job?</Label>
          <View style={styles.chips}>
            <Chips options={TASKS} value={task.key} onChange={(key) => edit({ task: key })} />
          </View>
          <Field
            multiline
            label="What to do"
            placeholder={exampleFor(task.key)}
            value={what}
            onChangeText={(text) => edit({ what: text })}
          />
          {task.product && (
            <Field
              label={task.key === 'spraying' ? 'Product (and MAPP no.)' : 'Product'}
              value={product}
              onChangeText={(text) => edit({ product: text })}
            />
          )}
        </>
      )}
      {/* Each takes the other along rather than leave no day between them, on which no rule would seem to hold. */}
      <DateField
        label="From (optional)"
        value={dueFrom}
        onChange={(day) => edit({ dueFrom: day, ...(dueTo && dueTo < day && { dueTo: day }) })}
      />
      <DateField
        label="To (optional)"
        value={dueTo}
        onChange={(day) => edit({ dueTo: day, ...(dueFrom && dueFrom > day && { dueFrom: day }) })}
      />
      <Field
        label="Price agreed (optional)"
        placeholder={`£ per ${task.priceUnit}`}
        value={price}
        onChangeText={(text) => edit({ price: text })}
      />
      <Field
        multiline
        label="Anything else"
        placeholder={NOTE_EXAMPLE}
        value={notes}
        onChangeText={(text) => edit({ notes: text })}
      />
    </View>
  );
}

const styles = StyleSheet.create({ chips: { marginBottom: 8 } });
