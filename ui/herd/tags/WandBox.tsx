import { useEffect, useEffectEvent, useRef, useState, type RefObject } from 'react';
import { wandReader } from '@/lib/herd/tags/wand';
import type { TextInputProps } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';

/** What a screen does with the box itself. */
export type Box = { focus: () => void; clear: () => void };

type Props = Omit<TextInputProps, 'ref' | 'value' | 'onChangeText' | 'onSubmitEditing'> & {
  box: RefObject<Box | null>;
  /** Gets the text that no read has taken. */
  onSearch: (text: string) => void;
  /** Gets whole tags, typed or from the wand, and what else was typed before them. The box is empty again then. */
  onTags: (tags: string[], typed: string) => void;
  /** Gets a read that holds no tag. */
  onOdd: (text: string) => void;
};

/** A box for a part of a tag to search for, into which a wand may read too. It keeps its own text, so that no fast key is lost. */
export function WandBox({ box, onSearch, onTags, onOdd, ...rest }: Props) {
  const wand = useRef<ReturnType<typeof wandReader>>(null);
  const search = useEffectEvent(onSearch);
  const take = useEffectEvent(onTags);
  const odd = useEffectEvent(onOdd);
  const [typed] = useState(rest.defaultValue);
  useEffect(() => {
    const clear = () => {
      box.current?.clear();
      search('');
    };
    const reader = wandReader((...read) => take(...read), { clear, onOdd: (text) => odd(text), typed });
    wand.current = reader;
    return reader.cancel;
  }, [box, typed]);
  return (
    <TextBox
      autoCapitalize="characters"
      autoCorrect={false}
      blurOnSubmit={false}
      {...rest}
      ref={box as TextInputProps['ref']}
      onChangeText={(typed) => onSearch(wand.current?.feed(typed) ?? typed)}
      onSubmitEditing={({ nativeEvent }) => wand.current?.submit(nativeEvent.text)}
    />
  );
}
