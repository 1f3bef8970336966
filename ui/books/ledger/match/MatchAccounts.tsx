import { useState } from 'react';
import { StyleSheet } from 'react-native';
import type { LedgerAccountsReply } from '@/lib/books/ledger/ledgerLink';
import { accountOf, REST, withPick, type Line } from '@/lib/books/ledger/matching';
import { PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { BigButton } from '@/ui/kit/BigButton';
import { Live } from '@/ui/kit/Live';
import { Row } from '@/ui/kit/Row';
import { Settling } from '@/ui/kit/Settling';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { AccountLines } from './AccountLines';
import { useMatches } from './useMatches';

const SECTIONS = [
  { side: 'cost', title: 'Costs' },
  { side: 'capital', title: 'Machines, kit and buildings' },
  { side: 'income', title: 'Income' },
] as const;

type Props = { provider: LedgerProvider; told: LedgerAccountsReply };

/** The farm's money categories, each with its account. */
export function MatchAccounts({ provider, told }: Props) {
  const { accounts, categories } = told;
  const { matches, change, asking, ask, saving, save } = useMatches(provider, told);
  const [open, setOpen] = useState<Line>();
  const hasSome = categories.some((line) => accountOf(accounts, matches, line));
  const lists = [
    ...SECTIONS.map(({ side, title }) => ({ title, lines: categories.filter((line) => line.side === side) })),
    { title: 'Anything not matched', lines: REST },
  ];

  return (
    <Settling moved={open} style={[styles.page, saving && styles.still]}>
      <Body>
        {`Which of your ${PROVIDER_LABEL[provider]} accounts each kind of cost and income goes to. Your accountant may want a say.`}
      </Body>
      <BigButton
        title={asking ? 'Tovo is reading your accounts…' : hasSome ? 'Ask Tovo about the rest' : 'Let Tovo match them'}
        variant={hasSome ? 'ghost' : 'primary'}
        disabled={asking}
        onPress={ask}
      />
      <Live>
        {matches.unsure.length > 0 && (
          <Body style={styles.guessed}>Amber ones are Tovo's best guess. Worth a look.</Body>
        )}
      </Live>
      {lists.map((list) => (
        <AccountLines
          key={list.title}
          {...list}
          accounts={accounts}
          matches={matches}
          open={open}
          onOpen={setOpen}
          onPick={(line, account) => {
            change((now) => withPick(now, line, account));
            setOpen(undefined);
          }}
        />
      ))}
      {provider === 'xero' && (
        <Row
          card
          title="Send as drafts"
          sub="For an accountant who wants to approve each one in Xero first."
          picked={matches.asDrafts}
          onPress={() => change((now) => ({ ...now, asDrafts: !now.asDrafts }))}
        />
      )}
      <BigButton title={saving ? 'Saving…' : 'Save'} disabled={saving} onPress={save} />
    </Settling>
  );
}

const styles = StyleSheet.create({
  page: { gap: 16 },
  // What is picked while it saves would be left out.
  still: { pointerEvents: 'none' },
  guessed: { color: colors.wait },
});
