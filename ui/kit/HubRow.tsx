import type { StyleProp, ViewStyle } from 'react-native';
import type { IconName } from '@/ui/icons';
import { Row } from './Row';

type Props = {
  icon: IconName;
  title: string;
  sub?: string;
  value?: string;
  urgent?: boolean;
  onPress?: () => unknown;
  style?: StyleProp<ViewStyle>;
};

/** A row that leads to another screen. */
export const HubRow = (props: Props) => <Row card chevron {...props} />;
