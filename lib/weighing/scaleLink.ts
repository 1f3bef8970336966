/** The one link between the phone and a weigh scale. It lives as long as the app, whichever screen is open. */

export type ScaleState = {
  status: 'idle' | 'scanning' | 'connecting' | 'connected' | 'error';
  /** The scale's, also after it dropped or failed. */
  name?: string;
  error?: string;
};
/** A weight to the nearest half kilo; `how` says how it was read. */
export type ScaleReading = { kg: number; steady: boolean; how: string };
/** One frame as it came, for fault finding. */
export type RawFrame = { at: number; service: string; characteristic: string; hex: string; text: string };
export type ScaleListener = {
  onState?: (state: ScaleState) => void;
  onReading?: (reading: ScaleReading) => void;
  onTag?: (tag: string) => void;
  onRaw?: (frame: RawFrame) => void;
};
export type FoundScale = { id: string; name: string; rssi: number };
export type FoundHead = { host: string; port: number };

export declare const scaleState: () => ScaleState;
export declare const currentReading: () => ScaleReading | null;
/** The last 40 frames, oldest first. */
export declare const recentRaw: () => RawFrame[];
/** Every frame that is kept, a line each. */
export declare const rawLog: () => string;
/** Gives a function that ends it. */
export declare const listen: (listener: ScaleListener) => () => void;
export declare const scan: (seconds?: number, onProgress?: (found: FoundScale[]) => void) => Promise<FoundScale[]>;
export declare const connect: (id: string, name: string) => Promise<void>;
export declare const connectWifi: (host: string, port: number, label?: string) => Promise<void>;
export declare const findOnWifi: () => Promise<FoundHead[]>;
export declare const disconnect: () => Promise<void>;
export declare const savedScale: () => Promise<{ id: string; name: string } | null>;
/** Whether weigh heads on Wi-Fi can be reached at all. */
export declare const wifiAvailable: boolean;
