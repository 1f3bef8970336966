import { useEffect, useMemo, useState } from 'react';
import { tell } from '@/lib/device/dialogs';
import { animalWithTag } from '@/lib/herd/register';
import { wandReader } from '@/lib/herd/wand';
import { TextBox } from '@/ui/kit/TextBox';
import { openAnimal } from './herdLook';

type Props = { text: string; onSearch: (text: string) => void };

/** Takes a part of a tag to search for. A whole one, typed or from the wand, opens its animal. */
export function TagSearch({ text, onSearch }: Props) {
  const [first] = useState(text); // from then on the box keeps its own, so that no fast key is lost
  const [box, setBox] = useState<{ clear: () => void } | null>(null);
  const wand = useMemo(() => {
    const clear = () => {
      box?.clear();
      onSearch('');
    };
    return wandReader((tags) => void openTag(tags.at(-1) ?? ''), { clear, onOdd: sayOdd });
  }, [box, onSearch]);
  useEffect(() => wand.cancel, [wand]);
  return (
    <TextBox
      ref={setBox}
      aria-label="Search by tag number"
      defaultValue={first}
      placeholder="Search by tag number"
      autoCapitalize="characters"
      autoCorrect={false}
      blurOnSubmit={false}
      onChangeText={(typed) => onSearch(wand.feed(typed))}
      onSubmitEditing={({ nativeEvent }) => wand.submit(nativeEvent.text)}
    />
  );
}

async function openTag(tag: string) {
  const animal = await animalWithTag(tag);
  if (animal) openAnimal(animal.id);
  else
    await tell(
      `${tag} isn't on your farm`,
      'The wand read it fine. If it should be here, bring it on with a movement.',
    );
}

const sayOdd = (text: string) =>
  void tell("That's not a tag number Tavrel knows", `The wand sent “${text}”. Screenshot this to support.`);
