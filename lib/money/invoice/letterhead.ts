/*
 * Picks from the business details what is printed on its invoices, fitted to the VAT scheme: the
 * scheme gives the tax label, and without one the VAT number is left blank.
 */
import type { BusinessDetails } from '@/lib/store/money/business';
import type { VatScheme } from '@/lib/store/money/vatAndYearEnd';
import { TAX } from './invoiceLines';

/** What the business itself puts on an invoice. */
export function letterhead(business: BusinessDetails, scheme: VatScheme) {
  const { bankAccountName, bankSortCode, bankAccountNumber, payTerms } = business;
  // One of the four is enough for a bank block, so payment terms alone still get through; with
  // none of them `bank` is null.
  const pays = [bankAccountName, bankSortCode, bankAccountNumber, payTerms].some(Boolean);
  return {
    tradingName: business.tradingName.trim(),
    businessAddress: business.address,
    businessEmail: business.email,
    businessPhone: business.phone,
    vatNumber: scheme === 'none' ? '' : business.vatNumber,
    logo: business.logo,
    colour: business.colour,
    template: business.template,
    banner: business.banner,
    taxLabel: TAX[scheme].label,
    bank: pays
      ? { accountName: bankAccountName, sortCode: bankSortCode, accountNumber: bankAccountNumber, terms: payTerms }
      : null,
  };
}
