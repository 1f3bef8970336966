import { ledger } from '../ledger/actions';

export const xero = ledger('xero');
