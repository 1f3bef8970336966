import { useNavigation } from 'expo-router';
import { useEffect, useRef } from 'react';
import { announce } from '@/lib/device/announce';

type Answer = { id: string; text: string };

/**
 * Has a screen reader say the others' messages that come in while the chat is open, each once. `answers` holds theirs, the
 * oldest first; it is left out until it is known what they wrote before.
 */
export function useSayNew(by: string, answers?: readonly Answer[]) {
  const navigation = useNavigation();
  const known = useRef<Set<string>>(null);
  useEffect(() => {
    const before = known.current;
    if (!answers) return;
    known.current = new Set(answers.map(({ id }) => id));
    if (!before || !navigation.isFocused()) return;
    for (const { id, text } of answers) if (!before.has(id)) void announce(text ? `${by}\n${text}` : by);
  }, [by, answers, navigation]);
}
