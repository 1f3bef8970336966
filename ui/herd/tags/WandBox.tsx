import { useEffect, useEffectEvent, useRef, type RefObject } from 'react';
import { wandReader } from '@/lib/herd/tags/wand';
import type { TextInputProps } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';

/** What a screen does with the box itself. */
export type Box = { focus: () => void; clear: () => void };

type Props = Omit<TextInputProps, 'ref' | 'value' | 'onChangeText' | 'onSubmitEditing'> & {
  box: RefObject<Box | null>;
  /** Gets the text that no read has taken. */
  onSearch: (text: string) => void;
  /** Gets whole tags, typed or from the wand. The box is empty again then. */
  onTags: (tags: string[]) => void;
  /** Gets a read that holds no tag. */
  onOdd: (text: string) => void;
};

/** A box for a part of a tag to search for, into which a wand may read too. It keeps its own text, so that no fast key is lost. */
export function WandBox({ box, onSearch, onTags, onOdd, ...rest }: Props) {
  const wand = useRef<ReturnType<typeof wandReader>>(null);
  const search = useEffectEvent(onSearch);
  const take = useEffectEvent(onTags);
  const odd = useEffectEvent(onOdd);
  useEffect(() => {
    const clear = () => {
      box.current?.clear();
      search('');
    };
    const reader = wandReader((tags) => take(tags), { clear, onOdd: (text) => odd(text) });
    wand.current = reader;
    return reader.cancel;
  }, [box]);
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
