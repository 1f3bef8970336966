import { useEffect, useState, type CSSProperties, type ReactNode } from 'react';

type Props = { title: string; onBack: () => void; children: ReactNode };

/** A browser's own dialog keeps the keyboard and the screen reader inside it. */
export function DialogFrame({ title, onBack, children }: Props) {
  // Taken away rather than closed, it wouldn't give the focus back by itself.
  const [before] = useState(() => document.activeElement as HTMLElement | null);
  useEffect(() => () => before?.focus(), [before]);
  return (
    <dialog
      aria-label={title}
      ref={(dialog) => {
        if (dialog && !dialog.open) dialog.showModal();
      }}
      onCancel={(event) => {
        event.preventDefault();
        onBack();
      }}
      style={over}
    >
      {children}
    </dialog>
  );
}

const over: CSSProperties = {
  display: 'flex',
  width: '100%',
  height: '100%',
  maxWidth: 'none',
  maxHeight: 'none',
  padding: 0,
  border: 'none',
  background: 'none',
};
