import { useRef } from 'react';
import { keyIn, tagBox } from '@/lib/herd/tags/tagBox';
import { Field } from '@/ui/kit/Field';
import type { TextInputProps } from '@/ui/kit/text';

type Props = Pick<TextInputProps, 'placeholder' | 'autoFocus'> & {
  label: string;
  value: string;
  onChange: (tag: string) => void;
};

/** Takes one tag, from the keyboard or from a tag reader. It stays ready for the next read. */
export function TagField({ value, onChange, ...rest }: Props) {
  const box = useRef(tagBox(value));
  const type = (text: string) => {
    const was = box.current.text === value ? box.current : tagBox(value);
    box.current = keyIn(was, text, Date.now());
    onChange(box.current.text);
  };
  return (
    <Field
      {...rest}
      value={value}
      onChangeText={type}
      autoCapitalize="characters"
      autoCorrect={false}
      blurOnSubmit={false}
    />
  );
}
