import { useRef, useState } from 'react';
import { tell } from '@/lib/device/dialogs';
import { animalWithTag } from '@/lib/herd/register/register';
import { openAnimal } from '@/ui/herd/herdLook';
import { WandBox, type Box } from '@/ui/herd/tags/WandBox';

type Props = { text: string; onSearch: (text: string) => void };

/** Takes a part of a tag to search for. A whole one, typed or from the wand, opens its animal. */
export function TagSearch({ text, onSearch }: Props) {
  const [first] = useState(text);
  const box = useRef<Box>(null);
  return (
    <WandBox
      box={box}
      aria-label="Search by tag number"
      defaultValue={first}
      placeholder="Search by tag number"
      onSearch={onSearch}
      onTags={(tags) => void openTag(tags.at(-1) ?? '')}
      onOdd={sayOdd}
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
