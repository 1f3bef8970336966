import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import type { FarmSettings } from '@/lib/account/settings/farmSettings';
import { YEAR_END_CHOICES, yearEndLabel } from '@/lib/money/periods';
import { setYearEnd } from '@/lib/store/money/vatAndYearEnd';
import { Chips } from '@/ui/kit/Chips';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Label } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { Block } from './Block';

type Props = Pick<FarmSettings, 'yearEnd' | 'earlierYears'>;

/** When the accounting year ends, which is stored as it is picked, and the years before this one. */
export function YourBooks({ yearEnd, earlierYears }: Props) {
  const [open, setOpen] = useState(false);
  const pick = async (key: string) => {
    if (await trySave(() => setYearEnd(key))) setOpen(false);
  };
  return (
    <Block title="Your books">
      <LinkLine
        title={`Year ends ${yearEndLabel(yearEnd)}  ${open ? 'Done' : 'Change\u00a0›'}`}
        open={open}
        onPress={() => setOpen(!open)}
      />
      {open && <Chips options={YEAR_END_CHOICES} value={yearEnd} onChange={(key) => void pick(key)} />}
      <Label style={styles.label}>Previous years</Label>
      {earlierYears.map(({ key, label, from, to }) => (
        <LinkLine
          key={key}
          title={`${label} ›`}
          onPress={() => router.push({ pathname: '/books', params: { from, to, label } })}
        />
      ))}
    </Block>
  );
}

const styles = StyleSheet.create({ label: { marginTop: 10 } });
