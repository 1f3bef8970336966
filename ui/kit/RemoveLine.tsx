import type { ComponentProps } from 'react';
import { takeOut } from '@/ui/trySave';
import { LinkLine } from './LinkLine';

type Props = Pick<ComponentProps<typeof LinkLine>, 'label' | 'warns' | 'onPress'>;

/** Takes a line out of a list, as a ✕ does, in a word. */
export const RemoveLine = ({ onPress, ...line }: Props) => (
  <LinkLine {...line} title="Remove" onPress={() => takeOut(onPress)} />
);
