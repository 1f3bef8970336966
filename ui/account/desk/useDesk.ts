import { useRef, useState } from 'react';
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
import { tellFailure } from '@/ui/tellFailure';
import { useAsked } from '@/ui/useAsked';

/** The computers that have the farm's records, as the service host tells of them, and letting them in and out. */
export function useDesk() {
  const { answer: lists = {}, tried, keep, again } = useAsked(readDesk);
  const [status, setStatus] = useState('');
  const [email, setEmail] = useState('');
  const [scanning, setScanning] = useState(false);
  const scanned = useRef(false); // the camera reads a code many times, and may do so before the next drawing

  /** Shows the list that comes back; what fails is told, and false. */
  const change = async (work: () => Promise<Lists>) => {
    try {
      const told = await work();
      keep((known) => ({ ...known, ...told }));
      return true;
    } catch (error) {
      await tellFailure('Didn’t work', error);
      return false;
    }
  };

  return {
    lists,
    tried,
    again,
    status,
    email,
    setEmail,
    scanning,
    scan: () => {
      scanned.current = false;
      setScanning(true);
    },
    stopScan: () => setScanning(false),
    onCode: async (text: string) => {
      const code = signInCode(text);
      if (!code || scanned.current) return;
      scanned.current = true;
      setScanning(false);
      try {
        setStatus(`The computer is signed in to ${await letIn(code)}.`);
      } catch (error) {
        await tellFailure('Didn’t work', error);
      }
      keep((known) => ({ ...known, sessions: undefined })); // the one just let in isn't among those known
      again();
    },
    signOut: async (session: DeskSession) => {
      if (await change(() => signOut(session))) setStatus(''); // it may be the one that this spoke of
    },
    addEmail: async () => {
      if (email.trim() && (await change(() => addEmail(email)))) setEmail('');
    },
    removeEmail: (email: string) => change(() => removeEmail(email)),
  };
}

export type Desk = ReturnType<typeof useDesk>;
