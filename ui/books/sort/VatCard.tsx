import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { kindAndDay, typedVat, vatInPrice } from '@/lib/books/sort/sorting';
import type { SortItem } from '@/lib/store/money/bookChecks';
import { BigButton } from '@/ui/kit/BigButton';
import { Chip } from '@/ui/kit/Chip';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Settling } from '@/ui/kit/Settling';
import { Body } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import { usePress } from '@/ui/kit/usePress';
import { SortCard } from './SortCard';

type Props = {
  item: SortItem;
  /** What the farmer has answered. */
  vat?: number;
  /** Given while the amount is being typed. */
  typed?: string;
  onType: (text: string) => void;
  onAnswer: (vat: number) => Promise<void>;
  onUndo: () => Promise<void>;
};

/** Asks for the VAT in a receipt or bill. */
export function VatCard({ item, vat, typed, onType, onAnswer, onUndo }: Props) {
  const press = usePress(onAnswer);
  const total = item.total ?? 0;
  const amount = typedVat(typed ?? '', total);
  const inPrice = vatInPrice(total);
  const isAnswered = vat !== undefined;
  return (
    <SortCard title={item.supplier} sub={kindAndDay(item)} total={item.total}>
      <Settling moved={isAnswered} style={styles.line}>
        {isAnswered ? (
          <>
            <Body style={styles.answer}>{vat === 0 ? 'No VAT on it' : `VAT ${fmtMoney(vat)}`}</Body>
            <LinkLine title="Undo" onPress={onUndo} />
          </>
        ) : typed === undefined ? (
          <>
            <View style={styles.first}>
              <Chip on={false} label={`20% in the price (${fmtMoney(inPrice)})`} onPress={() => press(inPrice)} />
            </View>
            <Chip on={false} label="No VAT" onPress={() => press(0)} />
            <Chip on={false} label="Type it" onPress={() => onType('')} />
          </>
        ) : (
          <>
            <TextBox
              autoFocus
              aria-label="VAT £"
              placeholder="VAT £"
              keyboardType="decimal-pad"
              value={typed}
              onChangeText={onType}
              style={styles.box}
            />
            <BigButton
              title="Save"
              variant={amount === null ? 'ghost' : 'primary'}
              disabled={amount === null}
              onPress={() => amount !== null && onAnswer(amount)}
            />
          </>
        )}
      </Settling>
    </SortCard>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  // On a line of its own, whatever the sum: so each answer has the same place on every card.
  first: { width: '100%', alignItems: 'flex-start' },
  answer: { flexGrow: 1, fontWeight: '700' },
  box: { flexGrow: 1, flexShrink: 1, flexBasis: 120, minWidth: 0 },
});
