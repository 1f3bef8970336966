import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { shortDay } from '@/lib/base/when';
import { askSupplier, request } from '@/lib/money/mail/askSuppliers';
import { getBusinessDetails } from '@/lib/store/money/business';
import { suppliersToAsk } from '@/lib/store/money/suppliers';
import { copyAndTell } from '@/ui/copyAndTell';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Loaded } from '@/ui/kit/Loaded';
import { Row } from '@/ui/kit/Row';
import { Body, Heading, Text } from '@/ui/kit/text';
import { usePress } from '@/ui/kit/usePress';
import { colors, touch } from '@/ui/theme';
import { useOnReturn } from '@/ui/useRecords';

const SHOWN = 5;

const readAsking = async () => {
  const [suppliers, { tradingName }] = await Promise.all([suppliersToAsk(), getBusinessDetails()]);
  return { suppliers, signer: tradingName };
};

/** Writes to the farm's suppliers that they should send their invoices to its bills address too. */
export function AskSuppliers({ address }: { address: string }) {
  const asking = useOnReturn(readAsking);
  const [all, setAll] = useState(false);
  return (
    <Card style={styles.card}>
      <Heading>Ask your suppliers</Heading>
      <Body>
        Works whatever email you use. Your suppliers send a copy of each invoice straight to your Tavrel address, and
        it's filed for you to check. Tap Ask and an email is written for you.
      </Body>
      <Loaded records={asking}>
        {({ suppliers, signer }) => (
          <>
            {suppliers.slice(0, all ? undefined : SHOWN).map((supplier) => (
              <Row
                key={supplier.key}
                style={styles.row}
                title={supplier.name}
                sub={
                  supplier.askedOn
                    ? `Asked ${shortDay(supplier.askedOn)}`
                    : (supplier.email ?? 'Their address goes in your email app')
                }
                end={
                  <AskButton
                    name={supplier.name}
                    again={!!supplier.askedOn}
                    onPress={() => askSupplier(supplier, address, signer).then(asking.reload)}
                  />
                }
              />
            ))}
            {suppliers.length > SHOWN && (
              <LinkLine
                title={all ? 'Show fewer ‹' : `Show all ${suppliers.length} ›`}
                open={all}
                onPress={() => setAll(!all)}
              />
            )}
            {!suppliers.length && <Body>Your suppliers show here once you've a few bills or receipts in Tavrel.</Body>}
            <LinkLine
              title="Copy the message for any supplier ›"
              onPress={() => copyAndTell(request(address, signer), 'Paste it into an email to any supplier.')}
            />
          </>
        )}
      </Loaded>
    </Card>
  );
}

type ButtonProps = { name: string; again: boolean; onPress: () => unknown };

function AskButton({ name, again, onPress }: ButtonProps) {
  const press = usePress(onPress);
  const title = again ? 'Ask again' : 'Ask';
  return (
    <Pressable
      role="button"
      aria-label={`${title}, ${name}`}
      onPress={() => press()}
      style={({ pressed }) => [styles.ask, !again && styles.first, pressed && styles.pressed]}
    >
      <Text style={styles.title}>{title}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  row: { marginHorizontal: -16, alignItems: 'center', paddingRight: 16 },
  ask: {
    minWidth: 74,
    minHeight: touch.min,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 14,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.radius,
  },
  first: { backgroundColor: colors.lime },
  pressed: { opacity: 0.7 },
  title: { fontWeight: '700', fontSize: 15 },
});
