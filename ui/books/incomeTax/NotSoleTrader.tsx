import { router } from 'expo-router';
import { HubRow } from '@/ui/kit/HubRow';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** What partnerships and companies have in place of Income Tax. */
export const NotSoleTrader = ({ isKnown }: { isKnown: boolean }) => (
  <>
    <Body>
      Making Tax Digital for Income Tax is for sole traders. A partnership files its own return and a company pays
      Corporation Tax — the year-end pack is what your accountant needs for those.
    </Body>
    <HubRow icon="checklist" title="Year-end pack" onPress={() => router.push('/year-end')} />
    {!isKnown && (
      <Body style={{ color: colors.flint }}>
        {'Just you? Set "The business is" to sole trader in Farm settings › VAT and tax.'}
      </Body>
    )}
  </>
);
