import { Platform, type TextProps, type TextStyle } from 'react-native';
import { Slab } from './text';

/** A large sum, whole on its line with its minus sign: it shrinks to fit. A browser, which can't do that, lets it run on. */
export const Figure = ({ style, ...rest }: TextProps) => <Slab {...shrinks} {...rest} style={[unbroken, style]} />;

const isWeb = Platform.OS === 'web';
const shrinks = isWeb ? {} : { numberOfLines: 1, adjustsFontSizeToFit: true };
const unbroken = isWeb && ({ whiteSpace: 'nowrap' } as TextStyle);
