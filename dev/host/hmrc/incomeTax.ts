import type { IncomeTaxActions } from '@/lib/books/incomeTax';
import type { Acts } from './actions';

/** Income Tax as HMRC's test service has it. */
export const incomeTax: Partial<Acts<IncomeTaxActions>> = {};
