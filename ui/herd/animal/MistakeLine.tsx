import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isCorrected, type BirthFacts } from '@/lib/herd/breeding/wrongBirth';
import type { Mistakes } from '@/lib/herd/register/animalPage';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { LinkLine } from '@/ui/kit/LinkLine';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { PutRight } from './PutRight';
import { TakeBack } from './TakeBack';

type Props = { animal: AnimalRecord; mistakes: Mistakes };

/**
 * The one way to put right, or take back, what was recorded of an animal by mistake. What is typed lies over its record,
 * which other phones may change meanwhile, and stays while the line is shut.
 */
export function MistakeLine({ animal, mistakes: { facts, takesBack } }: Props) {
  const [open, setOpen] = useState(false);
  const [edits, setEdits] = useState<Partial<BirthFacts>>({});
  const leave = useAskToLeave(isCorrected(animal, edits));
  const close = () => setOpen(false);
  const done = () => {
    setEdits({});
    close();
  };
  if (!facts && !takesBack) return null;
  return (
    <>
      <LinkLine title="Something wrong here?" open={open} onPress={() => setOpen(!open)} />
      {open && (
        <View style={styles.ways}>
          {takesBack && <TakeBack animal={animal} what={takesBack} onDone={takesBack === 'birth' ? leave : close} />}
          {facts && (
            <PutRight
              animal={animal}
              facts={facts}
              edits={edits}
              onEdit={(edit) => setEdits((was) => ({ ...was, ...edit }))}
              onDone={done}
            />
          )}
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({ ways: { gap: 14, marginTop: 6 } });
