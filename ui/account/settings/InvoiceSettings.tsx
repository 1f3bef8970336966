import { StyleSheet } from 'react-native';
import { Field } from '@/ui/kit/Field';
import { FieldPair } from '@/ui/kit/FieldPair';
import { Heading } from '@/ui/kit/text';
import { Block } from './Block';
import { InvoiceBadge } from './InvoiceBadge';
import type { Settings } from './useSettings';

/** What invoices say of the business. */
export const InvoiceSettings = ({ settings }: { settings: Settings }) => {
  const { typed } = settings;
  return (
    <>
      <Field
        label="Trading name (goes on your invoices)"
        placeholder="Hill Farm Contracting"
        {...typed('tradingName')}
      />
      <Field
        label="Business email"
        placeholder="office@hillfarm.example"
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
        {...typed('businessEmail')}
      />
      <Field label="Business phone" placeholder="07700 900123" keyboardType="phone-pad" {...typed('businessPhone')} />
      <Block title="How your customers pay you">
        <Field label="Account name" placeholder="J & M Hill" {...typed('bankAccountName')} />
        <FieldPair>
          <Field
            label="Sort code"
            placeholder="00-00-00"
            keyboardType="numbers-and-punctuation"
            {...typed('bankSortCode')}
          />
          <Field
            label="Account number"
            placeholder="12345678"
            keyboardType="number-pad"
            {...typed('bankAccountNumber')}
          />
        </FieldPair>
        <Field
          multiline
          label="Anything else about paying (optional)"
          placeholder="30 days from the date of this invoice"
          {...typed('payTerms')}
        />
        <FieldPair>
          <Field
            label="Days to pay"
            placeholder="30"
            keyboardType="number-pad"
            maxLength={3} // an account number here would make a day that no calendar has
            {...typed('payDays')}
          />
          <Field label="Next invoice number" placeholder="1" keyboardType="number-pad" {...typed('nextInvoice')} />
        </FieldPair>
      </Block>
      <Heading style={styles.heading}>Custom invoices</Heading>
      <InvoiceBadge settings={settings} />
    </>
  );
};

const styles = StyleSheet.create({ heading: { marginBottom: 12 } });
