import { useState } from 'react';
import { later, Part } from '@/dev/gallery/Part';
import { draw } from '@/lib/device/drawnDialogs';
import { BigButton } from '@/ui/kit/BigButton';
import { Coming } from '@/ui/kit/Coming';
import { Empty } from '@/ui/kit/Empty';
import { Loaded, Waiting } from '@/ui/kit/Loaded';
import { NoRows } from '@/ui/kit/NoRows';
import { Sheet } from '@/ui/kit/Sheet';
import { Body } from '@/ui/kit/text';
import { TAGS } from './rows';

const QUESTION = {
  title: 'Delete this bill?',
  message: 'Its photo goes too.',
  buttons: [
    { label: 'Delete', style: 'destructive' },
    { label: 'Keep it', style: 'cancel' },
  ],
} as const;

const TYPED = {
  title: 'What did it weigh?',
  message: 'In kilograms.',
  buttons: [{ label: 'Save' }, { label: 'Cancel', style: 'cancel' }],
  text: '',
  isNumber: true,
} as const;

/** What comes up over a screen, and what stands in it where there are no records. */
export function Notices() {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Part name="Dialogs, Sheet">
        <BigButton variant="ghost" title="A question" onPress={() => draw(QUESTION)} />
        <BigButton variant="ghost" title="A question with a box" onPress={() => draw(TYPED)} />
        <BigButton variant="ghost" title="A sheet" onPress={() => setOpen(true)} />
        <Sheet title="Low Pasture" open={open} onClose={close}>
          <Body>4.2 ha, grazed by 31 store cattle.</Body>
        </Sheet>
      </Part>

      <Part name="Empty, NoRows">
        <Empty icon="sheep">No sheep yet. Add the first with Record.</Empty>
        <NoRows records={{ ...TAGS, data: [] }}>Nobody came yet.</NoRows>
      </Part>

      <Part name="Coming, Loaded">
        <Coming when="coming" />
        <Coming when="late" />
        <Loaded records={{ loaded: false, failed: true, reload: () => later().then(() => false) }}>{() => null}</Loaded>
        <Waiting />
      </Part>
    </>
  );
}
