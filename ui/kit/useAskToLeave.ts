import { router } from 'expo-router';
import { useRef } from 'react';
import { isSure } from '@/lib/device/dialogs';
import { useOwnBack } from './useOwnBack';

/**
 * Asks before a Back that would lose what was typed on the screen and isn't saved; while it is being saved, none leaves.
 * Gives what leads back without asking. As long as there is something to do `instead`, Back does that.
 */
export function useAskToLeave(
  isUnsaved: boolean,
  isSaving = false,
  loses = 'What you typed here would be lost.',
  instead?: (() => void) | null,
) {
  const leaving = useRef(false);
  const leave = () => {
    leaving.current = true;
    router.back();
  };
  const ask = async () => {
    if (await isSure('Not saved yet', loses, 'Leave', 'Stay')) leave();
  };
  const onBack = () => (instead ? instead() : !isSaving && void ask());
  useOwnBack({ own: isUnsaved || isSaving || !!instead, onBack, leaving });
  return leave;
}
