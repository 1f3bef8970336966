import { farmOf } from '../asker';
import type { Actions } from '../host';
import { recordsOf } from '../play';
import { serve } from '../records';

export const bills: Actions<'billAddress' | 'bills'> = {
  /** Once the farm has its address, Gmail is played to ask whether mail may be forwarded there. */
  billAddress: (host, _, { farm }) => {
    host.db.prepare('INSERT OR IGNORE INTO forwardings (farm) VALUES (?)').run(farm);
    return { address: `${farmOf(host, farm).refCode.toLowerCase()}@bills.tavrel.example` };
  },
  bills: (host, _, from) => {
    serve(host.db, from.farm, String(from.phone)); // what is given out here is on the phone as after a pull
    return { bills: recordsOf(host, from.farm, 'bills').filter(({ source, confirmed }) => source && !confirmed) };
  },
};
