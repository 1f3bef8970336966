import { router, Stack, usePathname, type Href } from 'expo-router';
import { HeaderBackButton } from 'expo-router/react-navigation';
import { StatusBar } from 'expo-status-bar';
import { useEffect, type ComponentProps } from 'react';
import { Platform, StyleSheet, View } from 'react-native';
import { setCurrentScreen } from '@/lib/link/phone/crash';
import { staffPhone } from '@/lib/staff/worker';
import { launch, launchStep, welcome } from '@/lib/today/launch';
import { onNotificationOpen } from '@/lib/today/notices';
import { AboutYou } from '@/ui/account/AboutYou';
import { Boundary, bounded } from '@/ui/Boundary';
import { aboveTabs } from '@/ui/herd/aboveTabs';
import { Dialogs } from '@/ui/kit/Dialogs';
import { useFaces } from '@/ui/kit/useFaces';
import { useWatched } from '@/ui/kit/useWatched';
import { MyHours } from '@/ui/staff/worker/MyHours';
import { colors, touch, type } from '@/ui/theme';
import { TITLES } from '@/ui/titles';
import { usePack } from '@/ui/useRegion';

/** For a failure of the layout itself; a screen's own stays inside the stack. */
export { ErrorScreen as ErrorBoundary } from '@/ui/ErrorScreen';

/** A screen opened by its address has the tabs behind it. */
export const unstable_settings = { anchor: '(tabs)' };

export default function RootLayout() {
  const path = usePathname();
  const faces = useFaces();
  const step = useWatched(launchStep);
  const isStaff = useWatched(staffPhone);
  const open = faces && step === 'done';

  useEffect(() => setCurrentScreen(path), [path]);
  useEffect(launch, []);
  // A notice tapped before there is a stack to open its screen on waits for this.
  useEffect(() => (open ? onNotificationOpen((route) => router.push(aboveTabs(route as Href))) : undefined), [open]);
  useEffect(() => {
    if (open) void welcome();
  }, [open]);

  if (!faces || step === 'checking') return <View style={styles.app} />;
  return (
    <View role="main" style={styles.app}>
      <StatusBar style="auto" />
      {step === 'ask' ? <AboutYou onDone={() => launchStep.set('done')} /> : isStaff ? <Staff /> : <Screens />}
      <Dialogs />
    </View>
  );
}

/** A staff phone has no stack, so no link, notice or address leads to the farm that it may hold. */
const Staff = () => (
  <Boundary>
    <MyHours />
  </Boundary>
);

function Screens() {
  const { assurance, cattleRegister } = usePack().livestock;
  return (
    <Stack screenOptions={options} screenLayout={bounded}>
      <Stack.Screen name="(tabs)" options={{ headerShown: false }} />
      <Stack.Screen name="focus-list" options={{ headerShown: false }} />
      <Stack.Screen name="records" options={{ title: assurance.recordsTitle }} />
      <Stack.Screen name="to-file" options={{ title: `Tell ${cattleRegister}` }} />
      {Object.entries(TITLES).map(([name, title]) => (
        <Stack.Screen key={name} name={name} options={{ title, ...(name.startsWith('scan') && dark) }} />
      ))}
    </Stack>
  );
}

// Each face is a font of its own weight, so no style here sets one.
const header = {
  title: '',
  headerStyle: { backgroundColor: colors.bg },
  headerShadowVisible: false,
  headerTintColor: colors.ink,
  // A title has one line, so in a browser it stays as it is where text is enlarged, rather than lose its end.
  headerTitleStyle: { fontFamily: type.sansBold, fontSize: 17, textSizeAdjust: '100%' },
  headerBackTitle: 'Back',
  headerBackTitleStyle: { fontFamily: type.sans },
  contentStyle: { backgroundColor: colors.bg },
};

/** A browser's header would take a press only on the arrow's own picture; a phone's is the platform's. */
const options: ComponentProps<typeof Stack>['screenOptions'] = ({ navigation }) =>
  Platform.OS !== 'web'
    ? header
    : {
        ...header,
        headerLeft: ({ canGoBack, tintColor, href }) =>
          canGoBack && (
            <HeaderBackButton tintColor={tintColor} href={href} onPress={navigation.goBack} style={styles.arrow} />
          ),
      };

/** Around the camera's picture. */
const dark = { headerStyle: { backgroundColor: colors.black }, headerTintColor: colors.milkFixed };

const styles = StyleSheet.create({
  app: { flex: 1, backgroundColor: colors.bg },
  arrow: { justifyContent: 'center', width: touch.min, height: touch.min, marginHorizontal: 5, marginVertical: 0 },
});
