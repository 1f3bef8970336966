import type { ReactNode, Ref } from 'react';
import { ScrollView, type ScrollViewProps, type StyleProp, type ViewStyle } from 'react-native';
import { Frame, scrolling, Title, usePageStyle } from './Frame';

type Props = Pick<
  ScrollViewProps,
  'refreshControl' | 'scrollEnabled' | 'onScroll' | 'scrollEventThrottle' | 'tabIndex'
> & {
  /** Only where there is no header: the title, or what the screen draws in its place. */
  title?: ReactNode;
  /** Laid over the page's own style. */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
  /** Stays at the foot of the screen while the page scrolls. */
  foot?: ReactNode;
  ref?: Ref<ScrollView>;
};

/** A page that scrolls, clear of the phone's edges and of the keyboard. */
export const Screen = ({ title, style, children, foot, ...rest }: Props) => (
  <Frame title={title}>
    <ScrollView {...scrolling} {...rest} contentContainerStyle={[usePageStyle(), style]}>
      <Title>{title}</Title>
      {children}
    </ScrollView>
    {foot}
  </Frame>
);
