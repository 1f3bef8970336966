import { useEffect } from 'react';
import { View } from 'react-native';
import { countLine, readBillLists } from '@/lib/books/lists/billLists';
import type { BillTab } from '@/lib/books/lists/tabs';
import type { BillRecord } from '@/lib/store/money/bills';
import { ListScreen } from '@/ui/kit/ListScreen';
import type { Piece } from '@/ui/kit/pieces';
import { useRecords } from '@/ui/useRecords';
import { BillToCheck } from './BillToCheck';
import { BillToPay } from './BillToPay';
import { ForAccountant } from './ForAccountant';
import { inPlace } from './inPlace';
import { ListHead, None, NothingYet } from './ListHead';
import { useMonths } from './Months';
import { PaidRow } from './PaidRow';
import { useInSight } from './useInSight';
import { useMoneyDocuments } from './useMoneyDocuments';

const HEADS = {
  check: {
    heading: 'Came in by email — is this right?',
    about: 'Read off the email for you. Check the name and the money, then say.',
  },
  due: { heading: 'Still to pay — oldest first' },
  paid: {
    heading: 'Paid, by month',
    about: "Bills you've paid and receipts, together. One PDF a month for your accountant.",
  },
};

/** To take the farmer to a bill, all bills before it are drawn. More than this would hold up a slow phone for seconds. */
const FARTHEST = 300;

type Props = { tab: BillTab | null; sought: unknown };

/** The farm's bills: those to approve, those to pay, and what was paid. */
export function BillLists({ tab, sought }: Props) {
  const records = useRecords(readBillLists);
  const { opening, markPaid, viewBill, showPhoto, pdf, viewer } = useMoneyDocuments();
  const { list, line, bring } = useInSight();
  const inMonths = useMonths({ list, line, bring });
  const { data, coming } = records;
  const soughtAt = tab === 'due' && data ? data.toPay.findIndex(({ id }) => id === sought) : -1;
  const isThere = soughtAt >= 0;
  // What is overdue stands first, so the bill that a reminder is about may lie far down.
  useEffect(() => (isThere ? bring() : undefined), [isThere, sought, bring]);

  const pieces = (): Piece[] => {
    if (!data) return [];
    const { toCheck, alikeOf, toPay, receiptOf, months, matches, today } = data;
    const common = (bill: BillRecord) => ({
      bill,
      match: matches.get(bill.id),
      opening: opening === bill.id,
      onView: () => viewBill(bill),
    });
    if (tab === 'check')
      return toCheck.map(inPlace((bill) => <BillToCheck {...common(bill)} alike={alikeOf.get(bill)} />));
    if (tab === 'due')
      return toPay.map(
        inPlace((bill) => {
          const isSought = bill.id === sought;
          return (
            <View ref={isSought ? line : undefined}>
              <BillToPay
                {...common(bill)}
                receipt={receiptOf.get(bill)}
                today={today}
                sought={isSought}
                onPaid={() => markPaid('bill', { id: bill.id, who: bill.payee, sum: bill.amount })}
                onPhoto={showPhoto}
              />
            </View>
          );
        }),
      );
    if (tab !== 'paid') return [];
    return inMonths(months, {
      about: countLine,
      row: (item) => <PaidRow item={item} opening={opening === item.id} onView={viewBill} onPhoto={showPhoto} />,
      foot: (month) => <ForAccountant kind="paid" month={month} pdf={pdf} />,
    });
  };
  const shown = pieces();
  const known = coming ? undefined : data;

  return (
    <>
      <ListScreen
        heavy
        ref={list}
        least={Math.min(soughtAt + 1, FARTHEST)}
        records={{ ...records, data: data && shown }}
        header={
          <ListHead
            tab={tab}
            tabs={[
              { key: 'check', label: 'To approve', count: known?.toCheck.length },
              { key: 'due', label: 'To pay', count: known?.toPay.length },
              { key: 'paid', label: 'Paid by month' },
            ]}
            {...(tab && shown.length > 0 && HEADS[tab])}
          />
        }
        empty={
          <>
            {tab === 'check' && <None title="All checked ✓">Nothing from email waiting for you.</None>}
            {tab === 'due' && <None title="Nothing to pay ✓" />}
            {tab === 'paid' && !data?.nothing && (
              <None>Nothing paid yet. Mark a bill paid, or photograph a receipt, and it's filed here by month.</None>
            )}
            {data?.nothing && (
              <NothingYet
                title="No bills yet"
                about="Photograph a bill and Tavrel works out when it's due."
                button="Add a bill"
                href="/new/bill"
              />
            )}
          </>
        }
      >
        {({ draw }) => draw()}
      </ListScreen>
      {viewer}
    </>
  );
}
