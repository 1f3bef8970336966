import { useIsFocused, useNavigation, usePathname } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent, type RefObject } from 'react';
import { takeBrowserBack } from '@/lib/device/browserBack';

type Props = {
  /** Whether the screen has a use for Back now. */
  own: boolean;
  onBack: () => void;
  /** Set once the screen's own code is leaving, which is no Back. */
  leaving: RefObject<boolean>;
};

/**
 * Hands each Back to the screen in place of leaving it: the phone's button, the header's arrow, a swipe and the browser's.
 * What puts another screen in its place isn't stopped.
 */
export function useOwnBack({ own, onBack, leaving }: Props) {
  const navigation = useNavigation();
  usePreventRemove(own, ({ data: { action } }) => {
    if (!leaving.current && /BACK|POP/.test(action.type)) onBack();
    else navigation.dispatch(action);
  });

  const path = usePathname();
  const taking = useIsFocused() && own;
  const back = useEffectEvent(onBack);
  useEffect(() => (taking ? takeBrowserBack(path, () => back()) : undefined), [taking, path]);
}
