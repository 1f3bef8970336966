import { request, type ClientRequest, type IncomingMessage } from 'node:http';
import { Emitter, type Os } from './native';

type Init = { method: string; headers: [string, string][] };
const LOST = 'The network connection was lost.';

type State = 'new' | 'answered' | 'streaming' | 'whole' | 'failed';

/** The native half of a phone's `fetch`. Every request goes to `host`; where `isCut` says so its answer ends half-way. */
export function phoneFetch(os: Os, host: string, isCut: (asked: string) => boolean) {
  class NativeResponse extends Emitter {
    state: State = 'new';
    waiting: { states: State[]; go: (state: State) => void }[] = [];
    pieces: Uint8Array[] = [];
    message?: IncomingMessage;

    become(state: State) {
      if (this.state === 'streaming' && state === 'whole') this.emit('didComplete');
      if (this.state === 'streaming' && state === 'failed') this.emit('didFailWithError', LOST);
      this.state = state;
      const now = this.waiting.filter(({ states }) => states.includes(state));
      this.waiting = this.waiting.filter((one) => !now.includes(one));
      for (const { go } of now) go(state);
    }
    until(...states: State[]) {
      return new Promise<State>((go) => {
        if (states.includes(this.state)) go(this.state);
        else this.waiting.push({ states, go });
      });
    }
    take(piece: Uint8Array) {
      if (this.state === 'streaming') this.emit('didReceiveResponseData', new Uint8Array(piece));
      else this.pieces.push(piece);
    }
    get status() {
      return this.message?.statusCode ?? -1;
    }
    get _rawHeaders() {
      return Object.entries(this.message?.headers ?? {});
    }
    // A phone waits for a whole answer and for nothing else: for one that was cut off it waits for ever, and one that was
    // cut off before its stream began has no end either.
    async text() {
      await this.until('whole');
      return Buffer.concat(this.pieces).toString();
    }
    async startStreaming() {
      const sofar = new Uint8Array(Buffer.concat(this.pieces.splice(0)));
      if (this.state === 'whole') return sofar;
      if (this.state !== 'answered') return null;
      this.state = 'streaming';
      this.emit('didReceiveResponseData', sofar);
      return null;
    }
    async cancelStreaming() {}
  }

  class NativeRequest extends Emitter {
    sent?: ClientRequest;
    constructor(readonly response: NativeResponse) {
      super();
    }
    async start(url: string, { method, headers }: Init, body: Uint8Array | null) {
      const { response } = this;
      const { pathname, search } = new URL(url, host);
      const asked = Buffer.from(body ?? []);
      this.sent = request(host + pathname + search, { method, headers: Object.fromEntries(headers) }, (message) => {
        response.message = message;
        response.become('answered');
        message.on('end', () => response.become('whole'));
        message.on('data', (piece: Buffer) => {
          if (!isCut(asked.toString())) return response.take(piece);
          response.take(piece.subarray(0, piece.length / 2));
          message.removeAllListeners().destroy();
          response.become('failed');
          if (os === 'android') response.become('whole'); // it hands over what had come
        });
      });
      this.sent.on('error', () => response.become('failed'));
      this.sent.end(asked);
      if ((await response.until('answered', 'failed')) === 'failed') throw new Error(LOST);
    }
    async cancel() {
      this.sent?.destroy();
      this.response.become('failed');
    }
  }
  return { NativeRequest, NativeResponse };
}
