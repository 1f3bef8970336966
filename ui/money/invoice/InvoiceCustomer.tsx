import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { isSure } from '@/lib/device/dialogs';
import { nameCustomer, pickCustomer, typeCustomer } from '@/lib/money/invoice/invoiceForm';
import { forgetCustomer, type CustomerRecord } from '@/lib/store/money/customers';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Choice } from '@/ui/kit/Choice';
import { Field } from '@/ui/kit/Field';
import { LinkLine } from '@/ui/kit/LinkLine';
import { RowsBox } from '@/ui/kit/ListBox';
import { Row } from '@/ui/kit/Row';
import { Settling } from '@/ui/kit/Settling';
import { Body, Heading } from '@/ui/kit/text';
import { takeOut } from '@/ui/trySave';
import type { Invoice } from './useInvoice';

/** Whom an invoice is for: somebody invoiced before, or somebody new. */
export function InvoiceCustomer(invoice: Invoice) {
  const { answers, answer, scheme, business, coming, customers } = invoice;
  return (
    <Settling moved={`${answers.picking} ${answers.picked}`}>
      {business && !coming && !business.tradingName && (
        <Card style={styles.card}>
          <Heading>Add your business details</Heading>
          <Body>
            Your trading name and address go at the top of every invoice. Put them in once in Farm settings and you'll
            never type them again.
          </Body>
          <BigButton variant="ghost" title="Farm settings" onPress={() => router.push('/farm-settings')} />
        </Card>
      )}
      {answers.picking ? (
        <Customers {...invoice} />
      ) : answers.picked ? (
        <Picked {...invoice} />
      ) : (
        <>
          {customers.length > 0 && (
            <Row
              card
              chevron
              icon="barn"
              title="Pick someone you've invoiced before"
              onPress={() => answer({ picking: true })}
              style={styles.before}
            />
          )}
          <Field
            label="Customer's name"
            placeholder="Hollin & Sons"
            autoCapitalize="words"
            value={answers.name}
            onChangeText={(name) => answer((was) => nameCustomer(was, name))}
          />
          <Email {...invoice} />
        </>
      )}
      {scheme === 'flat' && answers.name.trim() !== '' && !answers.picking && <Registered {...invoice} />}
    </Settling>
  );
}

function Customers({ answer, customers }: Invoice) {
  const forget = async ({ id, name, email }: CustomerRecord) => {
    const who = email ? `${name} — ${email}` : name;
    const said = `${who} comes off the list. Invoices you've already sent them don't change.`;
    if (await isSure('Forget this one?', said, 'Forget it', 'Keep')) await takeOut(() => forgetCustomer(id));
  };
  return (
    <>
      {customers.length > 0 && (
        <RowsBox rows={customers}>
          {(customer) => (
            <Row
              title={customer.name}
              sub={customer.email}
              onPress={() => answer((was) => pickCustomer(was, customer))}
              end={<LinkLine title="Bin" onPress={() => forget(customer)} />}
              style={styles.customer}
            />
          )}
        </RowsBox>
      )}
      <LinkLine title="Someone new instead ›" onPress={() => answer(typeCustomer)} />
    </>
  );
}

function Picked(invoice: Invoice) {
  const { answers, answer, soFar } = invoice;
  return (
    <>
      <Row
        card
        title={answers.name}
        sub={soFar.customer.email}
        end={<LinkLine title="Change" onPress={() => answer({ picking: true })} />}
        style={styles.picked}
      />
      {!answers.known?.email?.trim() && <Email {...invoice} />}
    </>
  );
}

const Email = ({ answers, answer, soFar }: Invoice) => (
  <Field
    label="Customer's email"
    placeholder="office@hollin.example"
    autoCapitalize="none"
    autoCorrect={false}
    keyboardType="email-address"
    value={answers.email ?? soFar.customer.email}
    onChangeText={(email) => answer({ email })}
  />
);

function Registered({ answer, soFar: { customer } }: Invoice) {
  const said = customer.vatRegistered === null ? null : customer.vatRegistered ? 'yes' : 'no';
  const options = [
    { key: 'yes', label: said === 'yes' ? '✓ Yes' : 'Yes' },
    { key: 'no', label: said === 'no' ? '✓ No' : 'No' },
  ] as const;
  return (
    <Card style={styles.card}>
      <Heading>Are they VAT registered?</Heading>
      <Body>The 4% flat rate addition can only go on for customers who are.</Body>
      <Choice options={options} value={said} onChange={(key) => answer({ vatRegistered: key === 'yes' })} />
      {said === 'no' && <Body>No 4% on this one.</Body>}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12, marginBottom: 18 },
  before: { marginBottom: 18 },
  customer: { paddingRight: 16 },
  picked: { marginBottom: 18, paddingRight: 16 },
});
