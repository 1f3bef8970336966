import { Pressable, StyleSheet, View } from 'react-native';
import { fmtDate, fmtMoney } from '@/lib/base/format';
import type { InvoiceItem } from '@/lib/books/lists/invoiceLists';
import { customerOf, type InvoiceRecord } from '@/lib/store/money/invoices';
import { setInvoicePaid } from '@/lib/store/money/payments';
import { SendToLedger } from '@/ui/books/ledger/SendToLedger';
import { Icon } from '@/ui/icons';
import { Card } from '@/ui/kit/Card';
import { CrossButton } from '@/ui/kit/CrossButton';
import { Figure } from '@/ui/kit/Figure';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Row } from '@/ui/kit/Row';
import { Small, Text } from '@/ui/kit/text';
import { usePress } from '@/ui/kit/usePress';
import { colors, radius, touch } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { askDeleteInvoice } from './askDelete';

type Props = { invoice: InvoiceRecord; opening: boolean; onView: () => unknown };

const sumOf = ({ total }: InvoiceRecord) => (total === null ? '—' : fmtMoney(total));

/** An invoice that the farm waits to be paid for. */
export function UnpaidInvoice({ invoice, opening, onView, onMore }: Props & { onMore: () => unknown }) {
  const view = usePress(onView);
  const more = usePress(onMore);
  const { number, sentAt } = invoice;
  return (
    <Card style={styles.card}>
      <View style={styles.top}>
        <Small>{number}</Small>
        <Text style={styles.pill}>UNPAID</Text>
      </View>
      <Text style={styles.customer}>{customerOf(invoice)}</Text>
      <Figure>{sumOf(invoice)}</Figure>
      <Small>{`Sent ${fmtDate(sentAt)}`}</Small>
      <View style={styles.foot}>
        <Pressable
          role="button"
          disabled={opening}
          onPress={() => view()}
          style={({ pressed }) => [styles.button, styles.view, (pressed || opening) && styles.pressed]}
        >
          <Icon name="document" size={22} color={colors.ink} />
          <Text style={styles.words}>{opening ? 'Opening…' : 'View invoice'}</Text>
        </Pressable>
        <Pressable
          role="button"
          aria-label={`More for ${number}`}
          onPress={() => more()}
          style={({ pressed }) => [styles.button, styles.more, pressed && styles.pressed]}
        >
          <Text style={styles.words}>•••</Text>
        </Pressable>
      </View>
    </Card>
  );
}

/** An invoice that was paid, in its month. */
export const PaidInvoice = ({ invoice, opening, onView }: Props & { invoice: InvoiceItem }) => (
  <>
    <Row
      title={`${invoice.number} — ${customerOf(invoice)}`}
      sub={`Paid ${fmtDate(invoice.date)}`}
      value={sumOf(invoice)}
      end={
        <View style={styles.end}>
          <CrossButton label={`Delete ${invoice.number}`} onPress={() => void askDeleteInvoice(invoice)} />
        </View>
      }
    />
    <View style={styles.links}>
      <LinkLine title={opening ? 'Opening…' : 'View invoice'} disabled={opening} onPress={onView} />
      <LinkLine title="Not paid" onPress={() => trySave(() => setInvoicePaid(invoice.id, false))} />
      <SendToLedger kind="invoice" id={invoice.id} />
    </View>
  </>
);

const styles = StyleSheet.create({
  card: { gap: 4 },
  top: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  pill: {
    paddingVertical: 3,
    paddingHorizontal: 10,
    overflow: 'hidden',
    borderRadius: radius.chip,
    backgroundColor: colors.twineTint,
    color: colors.twine,
    fontWeight: '800',
    fontSize: 13,
  },
  customer: { fontWeight: '800', fontSize: 20 },
  foot: { flexDirection: 'row', gap: 10, marginTop: 10 },
  button: {
    minHeight: touch.min,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    borderWidth: 1,
    borderColor: colors.edge,
  },
  view: { flex: 1, paddingHorizontal: 14, paddingVertical: 8, borderRadius: radius.control },
  more: { minWidth: touch.min, paddingHorizontal: 8, borderRadius: touch.min / 2 },
  pressed: { opacity: 0.7 },
  words: { flexShrink: 1, fontWeight: '800', fontSize: 15.5 },
  end: { justifyContent: 'center', paddingHorizontal: 10 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 20, paddingHorizontal: 16 },
});
