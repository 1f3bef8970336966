import { Emitter, type Os } from './native';

const result = (transcript: string, isFinal = false, confidence = 0) => ({
  isFinal,
  results: [{ transcript, confidence }],
});

/**
 * A recogniser as the phones have it, which hears the same farmer each time. An iPhone doesn't call what was said before a
 * pause final, and one that is told to end before it has begun says that it has ended, and then begins.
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
        news.emit('start');
        news.emit('result', result('Move the heifers', os === 'android', 0.9));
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
