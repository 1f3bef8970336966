import type { TextProps } from 'react-native';
import { Slab } from './text';

/** A large sum, whole on its line with its minus sign: it shrinks to fit. */
export const Figure = (props: TextProps) => <Slab numberOfLines={1} adjustsFontSizeToFit {...props} />;
