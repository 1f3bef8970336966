import { StyleSheet, View } from 'react-native';
import { todayIso } from '@/lib/base/days';
import { hasGone, type OutgoingInvoice } from '@/lib/money/invoice/invoiceSending';
import { invoiceSummary, keptSummary } from '@/lib/money/invoice/invoiceToSend';
import { BigButton } from '@/ui/kit/BigButton';
import type { WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import type { Invoice } from './useInvoice';
import type { Sending } from './useSending';

/** The last look at an invoice before it goes. */
export const checkStep = (invoice: Invoice, { busy, view }: Sending): WizardStep => ({
  key: 'send',
  title: 'Check and send',
  hint: 'It goes to them by email, with the PDF attached.',
  body: (
    <View style={styles.body}>
      <Summary rows={invoiceSummary(invoice, todayIso(), invoice.business?.payDays)} />
      <BigButton
        title={busy === 'viewing' ? 'Opening…' : 'View the invoice first'}
        variant="ghost"
        disabled={busy !== null}
        onPress={view}
      />
    </View>
  ),
});

/** All there is to do with an invoice that may have gone: send it again as it was, or drop it. */
export function keptStep(kept: OutgoingInvoice, { busy, drop }: Sending): WizardStep {
  const summary = <Summary rows={keptSummary(kept.doc)} />;
  if (hasGone(kept))
    return {
      key: 'kept',
      title: 'Sent, but not in your records',
      hint: "They have it. It only has to be saved on this phone, and won't be sent again.",
      body: summary,
    };
  return {
    key: 'kept',
    title: 'This one may have gone already',
    hint: 'There was no answer. Send it again just as it was, under the same number, or drop it.',
    body: (next) => (
      <View style={styles.body}>
        {summary}
        {next}
        <BigButton title="Drop it" variant="ghost" disabled={busy !== null} onPress={drop} />
      </View>
    ),
  };
}

const styles = StyleSheet.create({ body: { gap: 10 } });
