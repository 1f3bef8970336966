/** What a phone can do on its own Wi-Fi beyond asking web addresses. A browser's page may bring one of its own. */
export type TavrelNet = {
  /** Connects, and gives the connection's id. */
  open(host: string, port: number): Promise<unknown>;
  close(id: unknown): unknown;
  /** The phone's address on its Wi-Fi; without one it isn't on any. */
  wifiAddress(): Promise<{ ip?: string }> | { ip?: string };
  /** Those of the ports on which the host answers. */
  probe(host: string, ports: number[], timeout: number): Promise<number[]>;
  addListener<Name extends keyof NetEvents>(name: Name, listener: (event: NetEvents[Name]) => void): { remove(): void };
};

type NetEvents = {
  /** Bytes that came in, in order. */
  onData: { id: unknown; base64: string };
  /** The other side closed the connection, or it broke: then `error` says why. */
  onClose: { id: unknown; error?: string };
};

type Socket = {
  on(event: 'connect' | 'data' | 'error' | 'close', listener: (...news: any[]) => void): unknown;
  destroy(): unknown;
};
type Phone = {
  /** Begins to connect, and gives up by itself after so many milliseconds. */
  dial: (host: string, port: number, timeout: number) => Socket;
  address: () => Promise<string | null>;
  /** How many connections may be tried at once. */
  lanes: number;
};

/** How long connecting may take, in milliseconds. */
const PATIENCE = 10_000;

export function tavrelNet({ dial, address, lanes }: Phone): TavrelNet {
  const sockets = new Map<unknown, Socket>();
  const listeners = { onData: new Set(), onClose: new Set() } as {
    [Name in keyof NetEvents]: Set<(event: NetEvents[Name]) => void>;
  };
  let last = 0;

  /** A socket is never given up before it tells how it went: on Android that can end the app. */
  const reach = (host: string, port: number, timeout: number) =>
    new Promise<Socket>((connected, failed) => {
      const socket = dial(host, port, timeout);
      socket.on('connect', () => connected(socket));
      for (const end of ['error', 'close'] as const) socket.on(end, failed);
    });

  return {
    async open(host, port) {
      const socket = await reach(host, port, PATIENCE).catch(() => {
        throw new Error(`Nothing answered at ${host}:${port}. Is it switched on, and this phone on its WiFi?`);
      });
      const id = ++last;
      let error: string | undefined;
      sockets.set(id, socket);
      socket.on('data', (bytes) => listeners.onData.forEach((tell) => tell({ id, base64: bytes.toString('base64') })));
      socket.on('error', (news) => (error = textOf(news)));
      socket.on('close', () => {
        sockets.delete(id);
        listeners.onClose.forEach((tell) => tell({ id, error }));
      });
      return id;
    },
    close(id) {
      sockets.get(id)?.destroy();
      sockets.delete(id);
    },
    async wifiAddress() {
      return { ip: (await address()) ?? undefined };
    },
    async probe(host, ports, timeout) {
      const waiting = [...ports];
      const found = new Set<number>();
      const start = Date.now();
      // A host that has answered on one port and is silent on the rest isn't worth the wait for all of them.
      const isWorthIt = () => !found.size || Date.now() - start < timeout;
      const lane = async () => {
        for (let port = waiting.shift(); port && isWorthIt(); port = waiting.shift()) {
          const socket = await reach(host, port, timeout).catch(() => null);
          if (socket) found.add(port);
          socket?.destroy();
        }
      };
      await Promise.all(Array.from({ length: lanes }, lane));
      return ports.filter((port) => found.has(port));
    },
    addListener(name, listener) {
      listeners[name].add(listener);
      return { remove: () => void listeners[name].delete(listener) };
    },
  };
}

const textOf = (error: unknown) => (error instanceof Error ? error.message : String(error ?? 'The connection failed.'));
