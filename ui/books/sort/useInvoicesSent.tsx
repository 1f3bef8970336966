import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtCount, fmtDate } from '@/lib/base/format';
import { fileInvoices, invoicesToSort, type InvoiceChoice, type InvoiceToSort } from '@/lib/books/sort/sorting';
import { tell } from '@/lib/device/dialogs';
import { inCategory } from '@/lib/money/categories';
import { customerOf } from '@/lib/store/money/invoices';
import { BigButton } from '@/ui/kit/BigButton';
import type { Piece, Section } from '@/ui/kit/pieces';
import { Body, Heading } from '@/ui/kit/text';
import { CategoryPicker } from '@/ui/money/CategoryPicker';
import { EnterprisePicker } from '@/ui/money/EnterprisePicker';
import { useRecords } from '@/ui/useRecords';
import { SortCard } from './SortCard';
import { useSaving } from './useSaving';

const NONE: InvoiceToSort[] = [];

/** Sent invoices that the books only know as sales, each with what it looks like. What the farmer picks stays picked. */
export function useInvoicesSent(hasEnterprises: boolean): Section {
  const records = useRecords(invoicesToSort);
  const { data: invoices = NONE } = records;
  const [picked, pick] = useState<Readonly<Record<string, InvoiceChoice>>>({});
  const [open, setOpen] = useState<string | null>(null);
  const { saving, run } = useSaving();
  if (!invoices.length) return { records, pieces: [] };

  const choices = invoices.map(({ invoice: { id }, guess }) => ({ id, ...(picked[id] ?? guess) }));
  const filed = choices.filter(({ category }) => category);

  const save = async () => {
    if (await run(() => fileInvoices(filed))) await tell('Filed', `${fmtCount(filed.length, 'invoice')} sorted.`);
  };

  const card = ({ invoice, guess }: InvoiceToSort): Piece => {
    const { id, number, sentAt, total } = invoice;
    const choice = picked[id] ?? guess;
    const { category, enterprise } = choice;
    const change = (more: Partial<InvoiceChoice>) => pick((was) => ({ ...was, [id]: { ...choice, ...more } }));
    const choose = (chosen: string) => {
      change({ category: chosen });
      if (!hasEnterprises) setOpen(null);
    };
    const draw = () => (
      <SortCard
        title={customerOf(invoice)}
        sub={`${number} · ${fmtDate(sentAt)}`}
        total={total}
        place={category ? [inCategory(category).label, enterprise].filter(Boolean).join(' · ') : 'Pick what it was'}
        unsure={!category}
        open={open === id}
        onPress={() => setOpen(open === id ? null : id)}
      >
        {open === id && (
          <>
            <CategoryPicker kind="in" label="It was" value={category} onChange={choose} />
            <EnterprisePicker value={enterprise} onChange={(name) => change({ enterprise: name })} />
          </>
        )}
      </SortCard>
    );
    return { key: `invoice ${id}`, draw };
  };

  const head = () => (
    <View style={styles.head}>
      <Heading>Invoices you've sent</Heading>
      <Body>
        {`${fmtCount(invoices.length, 'invoice')} the books can only call "a sale". Here's what each looks like — tap one to change it.`}
      </Body>
    </View>
  );
  const foot = () => (
    <BigButton title={saving ? 'Saving…' : `Save — file ${filed.length}`} disabled={saving} onPress={save} />
  );
  return {
    records,
    pieces: [
      { key: 'invoices', draw: head },
      ...invoices.map(card),
      ...(filed.length ? [{ key: 'save invoices', draw: foot }] : []),
    ],
  };
}

const styles = StyleSheet.create({ head: { marginTop: 10 } });
