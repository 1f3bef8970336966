import { Emitter, type Os } from './native';

const result = (transcript: string, isFinal = false) => ({ isFinal, results: [{ transcript }] });

/**
 * A recogniser as the phones have it, which hears the same farmer each time. An iPhone that is told to end before it has
 * begun says that it has ended, and then begins.
 */
export function speech(os: Os) {
  const ear = { state: 'off' as 'off' | 'beginning' | 'on' };
  const news = new Emitter();
  let beginning: ReturnType<typeof setTimeout>;
  const end = () =>
    void setTimeout(() => {
      if (ear.state === 'on' || os === 'android') ear.state = 'off';
      if (ear.state === 'off') clearTimeout(beginning);
      news.emit('end');
    }, 20);
  return Object.assign(ear, {
    addListener: news.addListener.bind(news),
    isRecognitionAvailable: () => true,
    supportsOnDeviceRecognition: () => true,
    getSupportedLocales: async () => ({ installedLocales: ['en-GB'] }),
    requestPermissionsAsync: async () => ({ granted: true }),
    start() {
      ear.state = 'beginning';
      beginning = setTimeout(() => {
        ear.state = 'on';
        news.emit('audiostart');
        news.emit('result', result('Move the heifers', true));
        news.emit('result', result('to the'));
      }, 1000);
    },
    stop() {
      if (ear.state === 'on') news.emit('result', result('to the ley', true));
      end();
    },
    abort() {
      news.emit('error', { error: 'aborted' });
      end();
    },
  });
}
