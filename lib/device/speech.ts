import { requireOptionalNativeModule } from 'expo';
import type { ExpoSpeechRecognitionModule } from 'expo-speech-recognition';
import { Platform } from 'react-native';

/** What the phone's recogniser tells while it listens. */
export type Hear = {
  /** The words as far as they are understood; after final ones it begins anew. */
  onResult: (words: string, isFinal: boolean) => void;
  /** From -2 to 10; below 0 nothing can be heard. */
  onVolume: (volume: number) => unknown;
  onError: (code: string) => unknown;
};

export type Recogniser = {
  /** Whether it came to listen at all. */
  begun: Promise<boolean>;
  /** Settles once it listens no longer, whoever ended it. */
  ended: Promise<void>;
  /** Has it end, and first tell what else it understood. */
  stop: () => void;
  /** Ends it at once. */
  abort: () => void;
};

type Asked = { locale: string; words: string[]; isOnDevice: boolean };

/** Only the package's types are used: its own code ends an app that was built without the native module. */
const phone = requireOptionalNativeModule<typeof ExpoSpeechRecognitionModule>('ExpoSpeechRecognition');

/** Whether this build can recognise speech at all. */
export const isInstalled = () => !!phone;

/** Before iOS 18 an iPhone doesn't tell that it begins a new text, as after a pause: what was said before would be lost. */
const losesText = Platform.OS === 'ios' && parseInt(Platform.Version) < 18;

export const isAvailable = () => !losesText && !!phone?.isRecognitionAvailable();

/** Whether the phone understands that language by itself, without signal. */
export async function knowsLocale(locale: string) {
  if (!phone?.supportsOnDeviceRecognition()) return false;
  return (await phone.getSupportedLocales({})).installedLocales.includes(locale);
}

/** Whether the farmer lets the app hear and understand them. Asks, if they were never asked. */
export const mayRecognise = async () => !!(await phone?.requestPermissionsAsync())?.granted;

export function recognise({ locale, words, isOnDevice }: Asked, { onResult, onVolume, onError }: Hear): Recogniser {
  if (!phone) throw new Error('This build has no speech recognition.');
  const listening = [
    phone.addListener('result', ({ results: [best], isFinal }) => onResult(best?.transcript ?? '', isFinal)),
    phone.addListener('volumechange', ({ value }) => onVolume(value)),
    phone.addListener('error', ({ error }) => onError(error)),
  ];
  const told = (event: 'audiostart' | 'end') =>
    new Promise<void>((hear) => listening.push(phone.addListener(event, () => hear())));
  const leave = () => listening.forEach((one) => one.remove());
  const ended = told('end').then(leave);
  const begun = Promise.race([told('audiostart').then(() => true), ended.then(() => false)]);
  // An iPhone that is told to end before it has begun says that it has ended, and then begins.
  const whenBegun = (work: () => void) => void begun.then((has) => has && work()).catch(() => {});
  try {
    phone.start({
      lang: locale,
      interimResults: true,
      continuous: true,
      requiresOnDeviceRecognition: isOnDevice,
      addsPunctuation: true,
      contextualStrings: words,
      iosTaskHint: 'dictation',
      // The package's own mode would stay: whatever an iPhone plays later would be too quiet.
      iosCategory: {
        category: 'playAndRecord',
        categoryOptions: ['defaultToSpeaker', 'allowBluetooth'],
        mode: 'default',
      },
      volumeChangeEventOptions: { enabled: true, intervalMillis: 70 },
    });
  } catch (error) {
    leave();
    throw error;
  }
  return { begun, ended, stop: () => whenBegun(() => phone.stop()), abort: () => whenBegun(() => phone.abort()) };
}
