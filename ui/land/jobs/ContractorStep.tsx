import { useState } from 'react';
import { View } from 'react-native';
import type { TypedContractor } from '@/lib/land/jobs/jobEdits';
import type { Contractor } from '@/lib/store/land/fieldJobs';
import { BigButton } from '@/ui/kit/BigButton';
import { Field } from '@/ui/kit/Field';
import { LinkLine } from '@/ui/kit/LinkLine';
import { OptionCards } from '@/ui/kit/OptionCards';
import type { EditedJob } from './useJob';

export const NEW_NAME = 'Hillside Contracting';
const NOBODY: TypedContractor = { name: '', phone: '', email: '' };
export const typedOf = ({ name, phone, email }: Contractor): TypedContractor => ({
  name,
  phone: phone ?? '',
  email: email ?? '',
});

/** Somebody who was sent a job before, or somebody new. */
export function ContractorStep({ contractor, contractors, edit }: EditedJob) {
  const { name, phone } = contractor;
  const known = contractors.find((one) => one.name === name);
  const [isNew, setNew] = useState(false);
  const answer = (more: Partial<TypedContractor>) => edit({ contractor: { ...contractor, ...more } });
  const begin = (anew: boolean) => {
    setNew(anew);
    answer(NOBODY);
  };

  if (!contractors.length || isNew || (name && !known))
    return (
      <View>
        <Field
          label="Name"
          placeholder={NEW_NAME}
          autoCapitalize="words"
          autoCorrect={false}
          autoFocus={isNew}
          value={name}
          onChangeText={(typed) => answer({ name: typed })}
        />
        <MobileField label="Mobile" value={phone} onChange={answer} />
        {contractors.length > 0 && <LinkLine title="‹ Someone you’ve used before" onPress={() => begin(false)} />}
      </View>
    );
  return (
    <View>
      <OptionCards
        options={contractors.map((one) => ({
          key: one.name,
          title: one === known ? `✓ ${one.name}` : one.name,
          sub: one.phone || one.email || undefined,
        }))}
        value={known?.name}
        onChange={(picked) => answer(typedOf(contractors.find((one) => one.name === picked)!))}
      />
      {known && !known.phone && !known.email && (
        <MobileField label={`${name}’s mobile`} value={phone} onChange={answer} />
      )}
      <BigButton variant="ghost" title="Add a new contractor" onPress={() => begin(true)} />
    </View>
  );
}

type Mobile = { label: string; value: string; onChange: (more: { phone: string }) => void };

const MobileField = ({ label, value, onChange }: Mobile) => (
  <Field
    label={label}
    placeholder="07…"
    keyboardType="phone-pad"
    value={value}
    onChangeText={(phone) => onChange({ phone })}
  />
);
