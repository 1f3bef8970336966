import { router, useLocalSearchParams } from 'expo-router';
import { useCallback, useState } from 'react';
import { StyleSheet } from 'react-native';
import { sendToAccountant } from '@/lib/books/forAccountant';
import { isOnIncomeTax } from '@/lib/books/incomeTax/incomeTaxRow';
import { profitCaption, readBooks } from '@/lib/books/profitAndLoss';
import { owesLastReturn } from '@/lib/books/vat/leftVat';
import { AddEnterprise } from '@/ui/books/AddEnterprise';
import { PartsOfFarm } from '@/ui/books/PartsOfFarm';
import { PnlCard } from '@/ui/books/PnlCard';
import { SortNudge } from '@/ui/books/SortNudge';
import { BigButton } from '@/ui/kit/BigButton';
import { Coming } from '@/ui/kit/Coming';
import { HubRow } from '@/ui/kit/HubRow';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { useAsked } from '@/ui/useAsked';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';

/** What the farm made in a period, and the way to its tax returns and its accountant. */
export default function BooksScreen() {
  const { from, to, label } = useLocalSearchParams();
  const [opened] = useState(() => new Date()); // the year stays the one that was opened, also past its end
  const records = useRecords(useCallback(() => readBooks({ from, to, label }, opened), [from, to, label, opened]));
  const { answer: onIncomeTax } = useAsked(isOnIncomeTax);
  const { answer: owesVatReturn } = useAsked(owesLastReturn);
  const { busy, make } = useMaking("Couldn't make it");
  const { coming } = records;

  return (
    <Screen style={styles.page}>
      <Loaded records={records}>
        {(books) => {
          const { period, report, enterprises, toSort } = books;
          const { profit, incomeTotal, costsTotal, scheme } = report;
          return (
            <>
              {coming ? (
                <Coming when={coming} />
              ) : (
                <>
                  <PnlCard
                    title="Profit & loss"
                    net={profit}
                    moneyIn={incomeTotal}
                    moneyOut={costsTotal}
                    caption={profitCaption(period, report)}
                  />
                  <SortNudge counts={toSort} />
                  <PartsOfFarm {...books} />
                  <AddEnterprise enterprises={enterprises} />
                </>
              )}
              {(scheme === 'registered' || owesVatReturn) && (
                <HubRow
                  icon="ledger"
                  title="VAT returns"
                  sub="Worked out from these books, sent to HMRC"
                  onPress={() => router.push('/vat')}
                />
              )}
              {onIncomeTax && (
                <HubRow
                  icon="ledger"
                  title="Income Tax"
                  sub="Quarterly updates and your tax return, to HMRC"
                  onPress={() => router.push('/income-tax')}
                />
              )}
              <HubRow
                icon="checklist"
                title="Year-end pack"
                sub="The year's accounts, for you and your accountant"
                onPress={() => router.push('/year-end')}
              />
              <HubRow
                icon="import"
                title="Xero and QuickBooks"
                sub="Send receipts, bills and invoices across"
                onPress={() => router.push('/ledgers')}
              />
              {!coming && (
                <BigButton
                  title={busy ? 'Making it…' : 'Send to your accountant'}
                  disabled={!!busy}
                  onPress={() => make('csv', () => sendToAccountant(report))}
                />
              )}
            </>
          );
        }}
      </Loaded>
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 12 } });
