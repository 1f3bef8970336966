import '@/routes/+native-intent'; // first: the router reads a browser's address as it is loaded
import 'expo-router/entry';
import { ctx } from 'expo-router/_ctx';
import { Assets } from 'expo-router/build/react-navigation/elements';
import * as waiting from 'expo-router/build/views/SuspenseFallback';
import { Appearance, Image, LogBox } from 'react-native';
import '@/lib/device/browserBack';
import { build } from '@/lib/device/build';
import { fetchViews } from '@/lib/device/lazyView';
import { onSignal } from '@/lib/device/network';
import { fetchShared } from '@/lib/device/sharedScripts';
import { loadLand } from '@/lib/land/look/look';
import { installCrashReporting } from '@/lib/link/phone/crash';
import { getDb } from '@/lib/store/db';
import { prepareNotices } from '@/lib/today/notices';
import { Opening } from '@/ui/Opening';
// A browser fetches screens one by one, but only a layout that is there from the start can tell the router that the
// tabs lie behind them all. Home would only come later, by a request of its own.
import '@/routes/_layout';
import '@/routes/(tabs)/_layout';
import '@/routes/(tabs)/index';

// All this must be in place before the app draws anything. Android also starts it without a screen, to run the button
// of a notice: nothing is drawn then, so it can't wait for a component.
prepareNotices();
if (build.dev) LogBox.ignoreLogs(['is not a valid color or brush']);
installCrashReporting();

// The router takes a layout's own only where all screens are there from the start, which is where none is needed.
Object.assign(waiting, { SuspenseFallback: Opening });

// The look is a light one. Android would draw its clock for a dark one where the phone is set to that.
if (process.env.EXPO_OS === 'android') Appearance.setColorScheme('light');

// What the first screen did without follows while there is a network, for when there is none: first what all other screens
// share, so that the next tap needn't wait for it, then the letters of the ear tags and of few other texts, the screens,
// what some of them fetch by themselves, and the headers' pictures. One after another, so that a screen opened meanwhile comes soon.
if (process.env.EXPO_OS === 'web') {
  const fetchTheRest = async () => {
    await fetchShared().catch(() => {});
    for (const face of document.fonts) await face.load().catch(() => {});
    for (const route of ctx.keys()) await Promise.resolve(ctx(route)).catch(() => {});
    await loadLand().catch(() => {});
    await fetchViews();
    for (const { uri } of Assets as unknown as { uri: string }[]) await Image.prefetch(uri).catch(() => {});
    performance.mark('all here');
  };
  void getDb()
    .catch(() => {})
    .then(fetchTheRest);
  onSignal(() => void fetchTheRest()); // what was still to come when the signal went
}
