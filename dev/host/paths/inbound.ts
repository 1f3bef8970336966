import type { Forwarding } from '@/lib/link/emailedBills';
import type { Answer } from '../host';

export const inbound: Answer<Forwarding> = () => ({ notices: [], duplicates: [], recent: null });
