import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { LedgerAccount } from '@/lib/books/ledger/ledgerLink';
import { accountName, accountOf, fits, pillOf, type Line, type Matches } from '@/lib/books/ledger/matching';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { LinkLine } from '@/ui/kit/LinkLine';
import { RowsBox } from '@/ui/kit/ListBox';
import { ListCard } from '@/ui/kit/ListCard';
import { Row } from '@/ui/kit/Row';
import { Heading, Text } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';

type Props = {
  title: string;
  lines: readonly Line[];
  accounts: readonly LedgerAccount[];
  matches: Matches;
  /** The one line of the screen whose accounts are shown. */
  open?: Line;
  onOpen: (line?: Line) => void;
  onPick: (line: Line, account: LedgerAccount) => void;
};

/** Lines that each take an account, with the account beside them. A press shows the accounts to pick from. */
export const AccountLines = ({ title, lines, accounts, matches, open, onOpen, onPick }: Props) =>
  lines.length > 0 && (
    <View style={styles.block}>
      <Heading>{title}</Heading>
      <ListCard>
        {lines.map((line) => (
          <View key={line.key}>
            <Row
              title={<LineWords label={line.label} {...pillOf(accounts, matches, line)} />}
              open={line === open}
              onPress={() => onOpen(line === open ? undefined : line)}
            />
            {line === open && (
              <AccountPicker
                line={line}
                accounts={accounts}
                picked={accountOf(accounts, matches, line)}
                onPick={(account) => onPick(line, account)}
              />
            )}
          </View>
        ))}
      </ListCard>
    </View>
  );

function LineWords({ label, words, look }: { label: string } & ReturnType<typeof pillOf>) {
  const large = useLargeText();
  return (
    <View style={[styles.line, large && styles.column]}>
      <Text style={[styles.label, wordWide, large && styles.whole]}>{label}</Text>
      <View style={[styles.pill, wordWide, styles[look], large && styles.under]}>
        <Text style={styles.account}>{words}</Text>
      </View>
    </View>
  );
}

type PickerProps = {
  line: Line;
  accounts: readonly LedgerAccount[];
  picked?: LedgerAccount;
  onPick: (account: LedgerAccount) => void;
};

/** A ledger may have hundreds of accounts, so those that can't be meant are shown on demand. */
function AccountPicker({ line, accounts, picked, onPick }: PickerProps) {
  const [all, showAll] = useState(false);
  const shown = all ? accounts : accounts.filter((account) => fits(line, account));
  return (
    <View style={styles.picker}>
      {shown.length > 0 && (
        <RowsBox rows={shown}>
          {(account) => (
            <Row title={accountName(account)} picked={account === picked} onPress={() => onPick(account)} />
          )}
        </RowsBox>
      )}
      <LinkLine title={all ? 'Only the ones that fit' : 'Every account ›'} onPress={() => showAll(!all)} />
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: 8 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10, rowGap: 6 },
  column: { flexDirection: 'column', flexWrap: 'nowrap', alignItems: 'flex-start' },
  label: { flex: 1, fontWeight: '700', fontSize: 16 },
  whole: { flex: 0, flexBasis: 'auto' },
  pill: {
    maxWidth: '60%',
    marginLeft: 'auto',
    paddingVertical: 5,
    paddingHorizontal: 10,
    backgroundColor: colors.well,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.chip,
  },
  under: { maxWidth: '100%', marginLeft: 0 },
  open: {},
  guessed: { backgroundColor: colors.waitTint, borderColor: colors.wait },
  settled: { backgroundColor: colors.goTint, borderColor: colors.go },
  account: { fontWeight: '700', fontSize: 14.5 },
  picker: { paddingHorizontal: 12, paddingBottom: 4 },
});
