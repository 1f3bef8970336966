import { useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  addEmail,
  letIn,
  readDesk,
  removeEmail,
  signInCode,
  signOut,
  type DeskSession,
  type Lists,
} from '@/lib/account/desk';
import { onForeground } from '@/lib/device/appState';
import { useAsked } from '@/ui/useAsked';
import { useMaking } from '@/ui/useMaking';

/** The computers that have the farm's records, as the service host tells of them, and letting them in and out. */
export function useDesk() {
  const { answer: lists = {}, tried, keep, again } = useAsked(readDesk);
  const { busy, make: change } = useMaking<string>('Didn’t work');
  const [status, setStatus] = useState('');
  const [email, setEmail] = useState('');
  const [takenOff, setTakenOff] = useState('');
  const [scanning, setScanning] = useState(false);
  const scanned = useRef(false); // the camera reads a code many times, and may do so before the next drawing

  const look = useEffectEvent(again);
  useEffect(() => onForeground(() => look()), []); // who is in may have changed while the phone was in a pocket

  const show = (told: Lists) => keep((known) => ({ ...known, ...told }));

  return {
    lists,
    tried,
    again,
    /** What is under way: 'scan', 'add', or the token or address that is being taken away. */
    busy,
    status: busy === 'scan' ? 'Signing the computer in…' : status,
    email,
    setEmail,
    /** The address last taken off the list. */
    takenOff,
    scanning,
    scan: () => {
      scanned.current = false;
      setStatus(''); // of another computer it would read as this one's
      setScanning(true);
    },
    stopScan: () => setScanning(false),
    onCode: async (text: string) => {
      const code = signInCode(text);
      if (!code || scanned.current) return;
      scanned.current = true;
      setScanning(false);
      await change('scan', async () => setStatus(`The computer is signed in to ${await letIn(code)}.`));
      show({ sessions: undefined }); // the one just let in isn't among those known
      again();
    },
    signOut: (session: DeskSession) =>
      change(session.token, async () => {
        show(await signOut(session));
        setStatus(''); // it may be the one that this spoke of
      }),
    addEmail: async () => {
      if (!email.trim()) return;
      await change('add', async () => {
        show(await addEmail(email));
        setEmail((now) => (now === email ? '' : now)); // the next one may be half typed
        setTakenOff('');
      });
    },
    removeEmail: (email: string) =>
      change(email, async () => {
        show(await removeEmail(email));
        setTakenOff(email);
        again();
      }),
  };
}

export type Desk = ReturnType<typeof useDesk>;
