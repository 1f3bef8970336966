import { useState } from 'react';
import { View } from 'react-native';
import { gateless, namesOf } from '@/lib/land/jobs/jobTexts';
import { areaText } from '@/lib/store/land/areaUnit';
import { hectaresOf } from '@/lib/store/land/fields';
import { Chips } from '@/ui/kit/Chips';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading } from '@/ui/kit/text';
import type { EditedJob } from './useJob';

/** A big farm's fields would push all that stands below them out of reach. */
const MANY = 20;

/** Which fields the job is on. */
export function FieldBoxes({ all, fields, toggle }: EditedJob) {
  const [open, setOpen] = useState(all.length <= MANY);
  const ids = fields.map(({ id }) => id);
  const [first] = useState(ids);
  const offered = open ? all : all.filter(({ id }) => first.includes(id) || ids.includes(id));
  const unmarked = gateless(fields);
  return (
    <View>
      <Heading>{namesOf(fields) || 'Which fields?'}</Heading>
      <Body>{fields.length ? areaText(hectaresOf(fields)) : 'Tap them on the map, or below.'}</Body>
      <Chips multi options={offered.map(({ id, name }) => ({ key: id, label: name }))} value={ids} onChange={toggle} />
      {!open && <LinkLine title={`Show all ${all.length} fields ›`} open={open} onPress={() => setOpen(true)} />}
      {unmarked ? <Body>{`No gate marked for ${unmarked} — open the field to show where it is.`}</Body> : null}
    </View>
  );
}
