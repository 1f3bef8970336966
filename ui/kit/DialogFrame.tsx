import type { ReactNode } from 'react';
import { Modal } from 'react-native';

type Props = { title: string; onBack: () => void; children: ReactNode };

/** Lies over everything until it is taken away; `onBack` is the phone's Back button, or Esc. */
export const DialogFrame = ({ onBack, children }: Props) => (
  <Modal transparent statusBarTranslucent navigationBarTranslucent animationType="fade" onRequestClose={onBack}>
    {children}
  </Modal>
);
