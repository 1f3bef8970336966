import { useState } from 'react';
import { breedChips, crossOf, readChoice, tapBreed, typeBreed } from '@/lib/herd/breedChoice';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { Settling } from '@/ui/kit/Settling';

type Props = {
  /** "sheep" for names of sheep breeds; anything else for the cattle register's codes. */
  species: string;
  /** Empty for none. */
  value: string;
  onChange: (breed: string) => void;
  /** Doesn't ask whether it is a cross. */
  pureOnly?: boolean;
};

const MORE = '+';
const OTHER = '?';

/** Asks for a breed: the common ones first, then all, then one to be typed. */
export function BreedPicker({ species, value, onChange, pureOnly = false }: Props) {
  const [other, setOther] = useState(false);
  const [more, setMore] = useState(false);
  const [typed, setTyped] = useState('');
  const { breed, isCross, isTyped } = readChoice(species, value);
  const { all, chips } = breedChips(species, value, more);
  const cross = species === 'sheep' || pureOnly ? null : crossOf(breed);

  const tap = (key: string) => {
    if (key === MORE) return setMore(true);
    setOther(key === OTHER);
    if (key !== OTHER) onChange(tapBreed(species, value, key));
    else if (value && !isTyped) onChange('');
  };
  const type = (text: string) => {
    setOther(true); // the box stays when its text is deleted
    setTyped(text);
    onChange(typeBreed(species, text));
  };

  return (
    <>
      <Settling moved={more}>
        <Chips
          options={[
            ...chips,
            all ? { key: OTHER, label: 'Other' } : { key: MORE, label: 'More breeds…', dashed: true },
          ]}
          value={other || isTyped ? [breed, OTHER] : [breed]}
          onChange={tap}
        />
      </Settling>
      {(other || isTyped) && (
        <Field
          label="Which breed?"
          placeholder={species === 'sheep' ? 'Zwartbles' : 'Stabiliser'}
          // A breed's name stands for its code, and may yet become a longer one.
          value={typeBreed(species, typed) === value ? typed : isTyped ? value : ''}
          onChangeText={type}
          autoCapitalize="words"
          autoCorrect={false}
        />
      )}
      {cross && (
        <Chips
          options={[
            { key: breed, label: 'Pure' },
            { key: cross, label: 'Cross' },
          ]}
          value={isCross ? cross : breed}
          onChange={onChange}
        />
      )}
    </>
  );
}
