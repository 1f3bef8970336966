import { View } from 'react-native';
import type { TypedContractor } from '@/lib/land/jobs/jobEdits';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { Heading } from '@/ui/kit/text';
import { NEW_NAME, typedOf } from './ContractorStep';
import type { EditedJob } from './useJob';

const NAME = { autoCapitalize: 'words', autoCorrect: false } as const;

/** Who does the job, and whom to ring on the day. */
export function WhoBoxes({ contractor, contractors, details, edit }: EditedJob) {
  const { name, phone, email } = contractor;
  const answer = (more: Partial<TypedContractor>) => edit({ contractor: { ...contractor, ...more } });
  return (
    <View>
      <Heading>Who's doing it</Heading>
      {contractors.length > 0 && (
        <Chips
          options={contractors.map((one) => ({ key: one.name, label: one.name }))}
          value={name}
          onChange={(picked) => answer(typedOf(contractors.find((one) => one.name === picked)!))}
        />
      )}
      <Field
        {...NAME}
        label="Contractor"
        placeholder={NEW_NAME}
        value={name}
        onChangeText={(typed) => answer({ name: typed })}
      />
      <Field
        label="Their mobile (for WhatsApp)"
        keyboardType="phone-pad"
        value={phone}
        onChangeText={(typed) => answer({ phone: typed })}
      />
      {email ? (
        <Field
          label="Their email"
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          value={email}
          onChangeText={(typed) => answer({ email: typed })}
        />
      ) : null}
      <Field
        {...NAME}
        label="Who to ring on the day"
        value={details.contactName ?? ''}
        onChangeText={(contactName) => edit({ contactName })}
      />
      <Field
        label="Their number"
        keyboardType="phone-pad"
        value={details.contactPhone ?? ''}
        onChangeText={(contactPhone) => edit({ contactPhone })}
      />
    </View>
  );
}
