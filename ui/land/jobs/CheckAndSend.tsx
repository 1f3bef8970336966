import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fieldsLine, gateless } from '@/lib/land/jobs/jobTexts';
import { Field } from '@/ui/kit/Field';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Summary } from '@/ui/kit/Summary';
import { Body } from '@/ui/kit/text';
import { JobMap } from './JobMap';
import { RulesCard } from './RulesCard';
import { SendButtons } from './SendButtons';
import type { EditedJob } from './useJob';

export const NOTE_EXAMPLE = 'Stock moved out. Keep gates shut.';

/** The job as it will go out, with the buttons that send it. */
export function CheckAndSend(form: EditedJob) {
  const { fields, details, contractor, warnings, edit, map } = form;
  const [noting, setNoting] = useState(!!details.notes);
  const unmarked = gateless(fields);
  return (
    <View style={styles.block}>
      <JobMap {...form} ref={map} />
      <Summary
        rows={[
          ['Job', details.what],
          ['Fields', fieldsLine(fields)],
          ['Contractor', contractor.name],
        ]}
      />
      {unmarked ? <Body>{`No gate marked for ${unmarked}. Open the field to show where it is.`}</Body> : null}
      <RulesCard warnings={warnings} />
      {noting ? (
        <Field
          multiline
          autoFocus={!details.notes}
          label="A note for him"
          placeholder={NOTE_EXAMPLE}
          value={details.notes ?? ''}
          onChangeText={(notes) => edit({ notes })}
          style={styles.note}
        />
      ) : (
        <LinkLine title="+ Add a note" onPress={() => setNoting(true)} />
      )}
      <SendButtons {...form} title="Send on WhatsApp" />
    </View>
  );
}

const styles = StyleSheet.create({ block: { gap: 14 }, note: { marginBottom: -14 } });
