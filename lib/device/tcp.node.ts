import { createConnection } from 'node:net';
import { ipAddress } from './network';
import { tavrelNet, type TavrelNet } from './tavrelNet';

export const net: TavrelNet | null = tavrelNet({
  dial(host, port, timeout) {
    const socket = createConnection({ host, port });
    const timer = setTimeout(() => socket.destroy(new Error(`${host}:${port} didn't answer.`)), timeout);
    for (const event of ['connect', 'close']) socket.on(event, () => clearTimeout(timer));
    return socket;
  },
  address: ipAddress,
  lanes: 2,
});
