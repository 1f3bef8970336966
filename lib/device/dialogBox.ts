import { Alert, Platform } from 'react-native';
import { draw, SLIP } from './drawnDialogs';

export type Button = { label: string; style?: 'cancel' | 'destructive' };

export type Question = {
  title: string;
  message: string;
  buttons: readonly Button[];
  /** With it, though it may be empty, the dialog has a box to type in. */
  text?: string;
  /** The box is for a number. */
  isNumber?: boolean;
};
export type Answer = { pressed: string; text?: string };

/** Android's own dialog shows three buttons at most and has no text box; what it can't show, the app draws. */
export const show = (question: Question): Promise<Answer> =>
  Platform.OS === 'android' && (question.buttons.length > 3 || question.text !== undefined)
    ? draw(question)
    : new Promise((resolve) => {
        const { title, message, text, isNumber } = question;
        const asked = Date.now();
        const answer = (given: Answer) => resolve(Date.now() - asked < SLIP ? show(question) : given);
        const buttons = question.buttons.map(({ label, style }) => ({
          text: label,
          style,
          onPress: (typed?: string) => answer({ pressed: label, text: typed }),
        }));
        if (text !== undefined)
          return Alert.prompt(title, message, buttons, 'plain-text', text, isNumber ? 'decimal-pad' : undefined);
        const way = question.buttons.find(({ style }) => style === 'cancel');
        const onDismiss = () => way && answer({ pressed: way.label });
        Alert.alert(title, message, buttons, { cancelable: !!way, onDismiss });
      });
