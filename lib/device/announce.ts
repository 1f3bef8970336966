import { AccessibilityInfo } from 'react-native';

/** Has the phone's screen reader say it, after what it is saying already; where none is at work nothing happens. */
export async function announce(words: string) {
  if (!(await AccessibilityInfo.isScreenReaderEnabled())) return;
  AccessibilityInfo.announceForAccessibilityWithOptions(words, { queue: true });
}
