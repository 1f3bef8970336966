import { useEffect, useState } from 'react';
import { copyText } from '@/lib/device/clipboard';

const SHOWN_MS = 1500;

export type Copying = {
  /** What was copied just now, by its key. */
  copied?: string;
  copy: (key: string, text: string) => Promise<void>;
};

/** Copies texts, and says for a moment which one that was. */
export function useCopied(): Copying {
  const [copied, setCopied] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setCopied(undefined), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [copied]);
  const copy = (key: string, text: string) =>
    copyText(text).then(
      () => setCopied(key),
      () => {}, // the button doesn't say "Copied"
    );
  return { copied, copy };
}
