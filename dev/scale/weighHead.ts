import { once } from 'node:events';
import { createServer, type AddressInfo, type Socket } from 'node:net';

/** The made-up head tells its weight so often, in milliseconds. */
const EVERY = 100;
/** How long an animal moves about before it stands still, in milliseconds. */
const SETTLES = 2000;

export type WeighHead = Awaited<ReturnType<typeof startWeighHead>>;

/**
 * A weigh head on Wi-Fi, as a phone sees it: it takes connections and tells each of them its weight all the time, a line
 * each, "ST,GS,+0452.5kg" once it stands and "US,…" while it moves. Where `talks` is false it says only what it is told.
 */
export async function startWeighHead({ port = 0, talks = true } = {}) {
  const phones = new Set<Socket>();
  const server = createServer((phone) => {
    phones.add(phone.on('close', () => phones.delete(phone)).on('error', () => {}));
  }).listen(port);
  await once(server, 'listening');

  let animal: Standing | null = null;
  const send = (bytes: string | Uint8Array) => phones.forEach((phone) => phone.write(bytes));
  const line = (text: string) => send(`${text}\r\n`);
  const timer = setInterval(() => talks && line(weightLine(animal)), EVERY);

  return {
    port: (server.address() as AddressInfo).port,
    /** How many phones are connected. */
    phones: () => phones.size,
    /** An animal steps on, moves about for a while and then stands still. */
    putOn: (kg: number, settles = SETTLES) => void (animal = { kg, settles, since: Date.now() }),
    takeOff: () => void (animal = null),
    /** Its reader has read a tag. */
    sendTag: (tag: string) => line(asRead(tag)),
    /** It has recorded a weight, and sends it with the tag. */
    record: (tag: string, kg: number) => line(`${asRead(tag)},${kg.toFixed(1)}kg`),
    /** Anything at all, as it is. */
    send,
    /** Drops every connection, and takes new ones. */
    breakLine: () => phones.forEach((phone) => phone.destroy()),
    async stop() {
      clearInterval(timer);
      for (const phone of phones) phone.destroy();
      server.close();
      await once(server, 'close');
    },
  };
}

/** A reader gives the number of the country in place of its letters. */
const asRead = (tag: string) => tag.replace(/^UK/, '826 ');

type Standing = { kg: number; settles: number; since: number };

function weightLine(animal: Standing | null) {
  const moved = animal ? Math.min(1, (Date.now() - animal.since) / animal.settles) : 1;
  const swing = 0.1 * (1 - moved) * Math.cos((moved * SETTLES) / 120);
  const kg = Math.round((animal?.kg ?? 0) * (1 + swing) * 2) / 2;
  return `${moved < 1 ? 'US' : 'ST'},GS,+${kg.toFixed(1).padStart(6, '0')}kg`;
}
