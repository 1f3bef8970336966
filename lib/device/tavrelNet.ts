/** What a phone can do on its own Wi-Fi beyond asking web addresses. A browser page may bring one of its own. */
export type TavrelNet = {
  /** Connects, and gives the connection's id. */
  open(host: string, port: number): Promise<unknown>;
  close(id: unknown): unknown;
  /** The phone's address on its Wi-Fi; without one it isn't on any. */
  wifiAddress(): Promise<{ ip?: string }> | { ip?: string };
  /** Those of the ports on which the host answers. */
  probe(host: string, ports: number[], timeout: number): Promise<number[]>;
  addListener<Name extends keyof NetEvents>(name: Name, listener: (event: NetEvents[Name]) => void): Subscription;
};

export type NetEvents = {
  /** Bytes that came in, in order. */
  onData: { id: unknown; base64: string };
  /** The other side closed the connection, or it broke: then `error` says why. */
  onClose: { id: unknown; error?: string };
};

type Subscription = { remove(): void };
