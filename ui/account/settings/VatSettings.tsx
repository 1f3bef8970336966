import { StyleSheet } from 'react-native';
import type { FarmSettings } from '@/lib/account/settings/farmSettings';
import { cleanVrn } from '@/lib/money/vatNumber';
import { BUSINESS_TYPES } from '@/lib/store/money/business';
import { VAT_SCHEMES } from '@/lib/store/money/vatAndYearEnd';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { Live } from '@/ui/kit/Live';
import { Body, Hint } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { Block } from './Block';
import type { Settings } from './useSettings';
import { YourBooks } from './YourBooks';

const ACCOUNTING = [
  { key: 'standard', label: 'On the invoice date' },
  { key: 'cash', label: 'When the money moves' },
] as const;

const NUMBERS = {
  registered: { label: 'VAT number', placeholder: 'GB123456789' },
  flat: { label: 'Flat rate certificate number', placeholder: '123456' },
};

/** How the business is taxed. */
export function VatSettings({ settings, stored }: { settings: Settings; stored: FarmSettings }) {
  const { shown, typed, picked } = settings;
  const { vatScheme: scheme, vatNumber } = shown;
  const isWrong = scheme === 'registered' && !!vatNumber.trim() && !cleanVrn(vatNumber);
  return (
    <>
      <Block title="The business is">
        <Chips options={BUSINESS_TYPES} {...picked('businessType')} />
      </Block>
      <Block title="VAT">
        <Chips options={VAT_SCHEMES} {...picked('vatScheme')} />
        {scheme !== 'none' && (
          <Field {...NUMBERS[scheme]} autoCapitalize="characters" autoCorrect={false} {...typed('vatNumber')} />
        )}
        <Live>
          {isWrong && (
            <Body style={styles.warning}>
              That isn&apos;t a UK VAT number. It&apos;s 9 numbers, and GB in front is fine.
            </Body>
          )}
        </Live>
      </Block>
      {scheme === 'registered' && (
        <Block title="VAT is counted">
          <Chips options={ACCOUNTING} {...picked('vatAccounting')} />
          <Hint style={styles.hint}>
            If you&apos;re on the cash accounting scheme, it&apos;s when the money moves. Not sure? It&apos;s on the
            date.
          </Hint>
        </Block>
      )}
      <YourBooks {...stored} />
    </>
  );
}

const styles = StyleSheet.create({
  warning: { marginTop: -8, marginBottom: 10, color: colors.twine },
  hint: { marginTop: 0 },
});
