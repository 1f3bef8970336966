import {
  createNavigatorFactory,
  NavigationContainer,
  StackRouter,
  useNavigationBuilder,
} from 'expo-router/react-navigation';
import type { ReactNode } from 'react';
import { AppRegistry, StyleSheet, View } from 'react-native';
import { Dialogs } from '@/ui/kit/Dialogs';
import { Buttons } from './parts/buttons';
import { Forms } from './parts/forms';
import { Notices } from './parts/notices';
import { Rows } from './parts/rows';
import { Screens } from './parts/screens';
import { Icons, Words } from './parts/words';

const Gallery = () => (
  <View style={styles.page}>
    <Words />
    <Buttons />
    <Rows />
    <Forms />
    <Notices />
    <Screens />
    <Icons />
    <Dialogs />
  </View>
);

const styles = StyleSheet.create({
  page: { padding: 20, gap: 30, maxWidth: 680, width: '100%', alignSelf: 'center' },
});

/** `Steps` asks the navigation for the way back, so the page is a screen. */
const Pages = createNavigatorFactory(function Page({ children }: { children: ReactNode }) {
  const { state, descriptors, NavigationContent } = useNavigationBuilder(StackRouter, { children });
  return <NavigationContent>{descriptors[state.routes[0]!.key]!.render()}</NavigationContent>;
})();
const App = () => (
  <NavigationContainer>
    <Pages.Navigator>
      <Pages.Screen name="gallery" component={Gallery} />
    </Pages.Navigator>
  </NavigationContainer>
);

AppRegistry.registerComponent('gallery', () => App);
AppRegistry.runApplication('gallery', { rootTag: document.getElementById('root') });
