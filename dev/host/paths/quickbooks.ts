import { ledger } from '../ledger/actions';

export const quickbooks = ledger('quickbooks');
