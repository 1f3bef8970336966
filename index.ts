import 'expo-router/entry';
import { ctx } from 'expo-router/_ctx';
import { LogBox } from 'react-native';
import { build } from '@/lib/device/build';
import { installCrashReporting } from '@/lib/link/crash';
import { prepareNotices } from '@/lib/today/notices';

// All this must be in place before the app draws anything. Android also starts it without a screen, to run the button
// of a notice; no route is loaded then, not even the root layout.
prepareNotices();
if (build.dev) LogBox.ignoreLogs(['is not a valid color or brush']);
installCrashReporting();

// A browser fetches a screen when it is first opened. The rest follow while there is a network, for when there is none.
if (process.env.EXPO_OS === 'web') {
  const fetchScreens = () => ctx.keys().forEach((route) => void Promise.resolve(ctx(route)).catch(() => {}));
  addEventListener('load', () => setTimeout(fetchScreens, 3000));
}
