import { farmOf } from '../asker';
import type { Actions } from '../host';

export const bcms: Actions<'agentStatus' | 'bcmsHerd'> = {
  agentStatus: (host, _, { farm }) => ({ appointed: !!farmOf(host, farm).appointed }),
  bcmsHerd: () => ({}), // no farm has given its BCMS login
};
