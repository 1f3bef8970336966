import { isAgent, morningList } from '../agent';
import type { Actions } from '../host';

export const bcms: Actions<'agentStatus' | 'bcmsHerd'> = {
  agentStatus: (host, _, { farm }) => ({ appointed: isAgent(host, farm) }),
  bcmsHerd: (host, _, { farm }) => morningList(host, farm),
};
