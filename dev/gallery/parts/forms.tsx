import { useState } from 'react';
import { View } from 'react-native';
import { Part } from '@/dev/gallery/Part';
import { ChipRow } from '@/ui/kit/ChipRow';
import { Chips } from '@/ui/kit/Chips';
import { Choice } from '@/ui/kit/Choice';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { named } from '@/ui/kit/named';
import { OptionCards } from '@/ui/kit/OptionCards';
import { SearchBox } from '@/ui/kit/SearchBox';
import { SignaturePad, type Stroke } from '@/ui/kit/SignaturePad';
import { TextBox } from '@/ui/kit/TextBox';

const GROUPS = ['Calf', 'Youngstock', 'Store cattle', 'Finishers', 'Breeding'].map(named);

export function Forms() {
  const [sex, setSex] = useState('Heifer');
  const [kinds, setKinds] = useState(['Calf']);
  const [group, setGroup] = useState('Store cattle');
  const [search, setSearch] = useState('7000');
  const [scheme, setScheme] = useState('standard');
  const [day, setDay] = useState('2025-03-01');
  const [strokes, setStrokes] = useState<Stroke[]>([]);
  const toggle = (key: string) =>
    setKinds(kinds.includes(key) ? kinds.filter((other) => other !== key) : [...kinds, key]);
  return (
    <>
      <Part name="Field, FieldPair, TextBox">
        <View>
          <Field label="Ear tag" placeholder="UK 123456 700001" />
          <Field label="Notes" multiline defaultValue="Found by the gate, lame on the near fore." />
          <FieldPair>
            <Field label="Weight, kg" defaultValue="412" />
            <Field label="Price, £" defaultValue="1,150" />
          </FieldPair>
          <TextBox aria-label="A box without a label" placeholder="A box without a label" />
        </View>
      </Part>

      <Part name="DateField, DaySheet">
        <DateField past label="Date of birth" value={day} onChange={setDay} />
      </Part>

      <Part name="Choice, OptionCards">
        <View>
          <Choice options={['Heifer', 'Bull', 'Steer'].map(named)} value={sex} onChange={setSex} />
          <OptionCards
            options={[
              { key: 'standard', title: 'Standard VAT', sub: 'VAT on what you sell, less VAT on what you buy' },
              { key: 'flat', title: 'Flat rate', sub: 'One rate on all that comes in' },
            ]}
            value={scheme}
            onChange={setScheme}
          />
        </View>
      </Part>

      <Part name="Chips, ChipRow">
        <View>
          <Chips
            multi
            options={[...GROUPS, { key: 'more', label: 'Another group', dashed: true }]}
            value={kinds}
            onChange={toggle}
          />
          <ChipRow scroll label="Group" options={GROUPS} value={group} onPress={setGroup} />
        </View>
      </Part>

      <Part name="SearchBox">
        <SearchBox placeholder="Search 14 by tag or breed" value={search} onChangeText={setSearch} />
      </Part>

      <Part name="SignaturePad">
        <SignaturePad value={strokes} onChange={setStrokes} />
      </Part>
    </>
  );
}
