import { useNavigation } from 'expo-router';
import { useCallback, useState } from 'react';
import { HmrcSay } from '@/lib/books/hmrc';
import { arrivedUnseen, NotKnown } from '@/lib/books/sending';
import { goneWithoutReceipt, goneWithReceipt, returnsSent, type VatGone } from '@/lib/books/vat/gone';
import { draftReturn, submitReturn, type VatPeriod } from '@/lib/books/vat/returns';
import { figuresOf, isWithHmrc } from '@/lib/books/vat/vatWords';
import { tell } from '@/lib/device/dialogs';
import { tellNotSent, useHmrc } from '../useHmrc';

type Told = Awaited<ReturnType<typeof draftReturn>>;

/** A period's return: what it says, the farmer's declaration, and its way to HMRC. */
export function useVatReturn({ periodKey, start, end }: VatPeriod) {
  const ask = useCallback(
    async (show: (told: Told) => void) => show(await draftReturn({ periodKey, start, end })),
    [periodKey, start, end],
  );
  const { told, say, load, keep, latest, send } = useHmrc<Told>('vat', ask);
  const { vat } = told;
  const [declared, declare] = useState<string>();
  const [sending, setSending] = useState(false);
  const [gone, setGone] = useState<VatGone>();

  // The declaration is about these very figures: it goes with them, and doesn't come back when they do.
  const figures = vat && figuresOf(vat);
  if (declared !== undefined && declared !== figures) declare(undefined);

  const navigation = useNavigation();
  const submit = async () => {
    if (!vat) return;
    setSending(true);
    try {
      // What the service host worked out last must be what stands here. An asking that failed may have changed it there.
      const now = await latest();
      if (!now.vat || figuresOf(now.vat) !== figures) return await tell(...CHANGED);
      const { owed } = vat;
      const done = await send(
        () => submitReturn({ periodKey, start, end, owed }),
        ({ sent }) => !!sent,
      );
      arrivedUnseen('vat'); // until the periods are there anew
      returnsSent.set(returnsSent.get() + 1);
      setGone(done.reply ? goneWithReceipt(owed, done.reply.receipt) : goneWithoutReceipt(done.now.sent!));
      // Who went back while it was on its way doesn't see the receipt.
      if (!navigation.isFocused()) await tell('Sent to HMRC', isWithHmrc({ start, end }));
    } catch (error) {
      const fresh = error instanceof HmrcSay ? error.vat : undefined;
      if (fresh) keep({ vat: fresh });
      if (fresh || error instanceof NotKnown) declare(undefined); // the next tap mustn't send what may have gone
      await tellNotSent(error);
      if (!fresh) load().catch(() => {}); // another phone may have sent it
    } finally {
      setSending(false);
    }
  };

  return {
    ...told,
    say,
    load,
    ticked: declared !== undefined,
    tick: (on: boolean) => declare(on ? figures : undefined),
    sending,
    submit,
    gone,
  };
}

const CHANGED = ['Not sent', 'The figures have changed. Check them, and tick the box again.'] as const;
