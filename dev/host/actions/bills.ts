import { farmOf } from '../asker';
import type { Actions } from '../host';
import { recordsOf } from '../play';
import { serve } from '../records';

export const bills: Actions<'billAddress' | 'bills'> = {
  billAddress: (host, _, { farm }) => ({ address: `${farmOf(host, farm).refCode.toLowerCase()}@bills.tavrel.example` }),
  bills: (host, _, from) => {
    serve(host.db, from.farm, String(from.phone)); // what is given out here is on the phone as after a pull
    return { bills: recordsOf(host, from.farm, 'bills').filter(({ source, confirmed }) => source && !confirmed) };
  },
};
