import { standIn, type Os } from './native';

type Tell = (answer: boolean) => void;
type Asked = { title: string; buttons: object[] };

/** The phone's screen reader, at work: what the app has it say, and on an iPhone the dialogs, which it reads by itself. */
export function screenReader(os: Os) {
  const said: string[] = [];
  const announceForAccessibility = (words: string) => void said.push(words);
  const rest = (tell?: Tell) => tell?.(false);
  const AccessibilityInfo = standIn(
    { isTouchExplorationEnabled: (tell: Tell) => tell(true), announceForAccessibility },
    rest,
  );
  const AccessibilityManager = standIn(
    {
      getCurrentVoiceOverState: (tell: Tell) => tell(true),
      // One that isn't to wait for those before it cuts them off.
      announceForAccessibilityWithOptions: (words: string, { queue }: { queue?: boolean }) =>
        said.push(queue ? words : `✂ ${words}`),
    },
    rest,
  );
  const AlertManager = standIn({
    // The last button is pressed, as soon as a press can't be one that was meant for what lay under the dialog.
    alertWithArgs({ title, buttons }: Asked, press: (button: number, typed: string) => void) {
      said.push(title);
      setTimeout(press, 1000, buttons.length - 1, '');
    },
  });
  const modules: Record<string, object> = os === 'ios' ? { AccessibilityManager, AlertManager } : { AccessibilityInfo };
  return { said, modules };
}
