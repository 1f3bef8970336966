import type { StyleProp, TextStyle } from 'react-native';
import { Live } from '@/ui/kit/Live';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Stands where the farmer would else take a list that wasn't read for one with nothing in it. */
export const RecordsFault = ({ style }: { style?: StyleProp<TextStyle> }) => (
  <Live role="alert">
    <Body style={[{ color: colors.twine }, style]}>
      Couldn’t read all your records. Close Tavrel and open it again.
    </Body>
  </Live>
);
