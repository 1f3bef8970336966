import { openLink } from '@/lib/device/links';
import { shareText } from '@/lib/device/share';
import { markSupplierAsked, type SupplierToAsk } from '@/lib/store/money/suppliers';

const SUBJECT = 'Please email our invoices to our bookkeeping address';

/** Asks a supplier to send each invoice to the farm's bills address as well. */
export const request = (address: string, signer: string, supplier?: string) =>
  [
    supplier ? `Hello ${supplier} accounts,` : 'Hello,',
    '',
    'Could you please send a copy of our invoices and statements to our bookkeeping address as well:',
    '',
    address,
    '',
    'Please keep sending them to us as normal too. Nothing else changes.',
    '',
    'Thank you,',
    signer,
  ]
    .join('\n')
    .trim();

/** Hands the request to the phone's mail app, or where there is none to another; the supplier has then been asked. */
export async function askSupplier({ key, name, email }: SupplierToAsk, address: string, signer: string) {
  const text = request(address, signer, name);
  const mail = `mailto:${encodeURIComponent(email ?? '')}?subject=${encodeURIComponent(SUBJECT)}&body=${encodeURIComponent(text)}`;
  const isSent = await openLink(mail).then(
    () => true,
    () => shareText(text, SUBJECT).catch(() => false),
  );
  if (isSent) await markSupplierAsked(key).catch(() => {});
}
