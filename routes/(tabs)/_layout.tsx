import { Tabs } from 'expo-router';
import type { ReactElement } from 'react';
import type { ColorValue } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { farmsJoined } from '@/lib/link/farm/farm';
import { Boundary } from '@/ui/Boundary';
import { Icon, type IconName } from '@/ui/icons';
import { useSettling } from '@/ui/kit/useSettling';
import { useWatched } from '@/ui/kit/useWatched';
import { HomeIcon, RecordButton, TabLabel } from '@/ui/tabBar';
import { colors } from '@/ui/theme';
import { saves } from '@/ui/trySave';

export default function TabsLayout() {
  const { bottom } = useSafeAreaInsets();
  // A form's save stands where the bar is once the form has gone: the second of two quick taps would open a tab.
  const settling = useSettling(useWatched(saves));
  return (
    <Tabs
      screenLayout={({ children }) => <OfThisFarm>{children}</OfThisFarm>}
      screenOptions={{
        headerShown: false,
        sceneStyle: { backgroundColor: colors.bg }, // seen while a browser still fetches the tab
        tabBarActiveTintColor: colors.ink,
        tabBarInactiveTintColor: colors.flint,
        tabBarLabel: TabLabel,
        tabBarStyle: {
          ...settling,
          // The phone's own buttons lie over the bar's foot; where they are tall it grows by what they take.
          height: 84 + Math.max(0, bottom - 34),
          paddingTop: 8,
          backgroundColor: colors.surface,
          borderTopWidth: 1,
          borderTopColor: colors.edge,
        },
      }}
    >
      <Tabs.Screen name="index" options={{ title: 'Home', tabBarIcon: HomeIcon }} />
      <Tabs.Screen name="livestock" options={{ title: 'Livestock', tabBarIcon: drawn('cow') }} />
      <Tabs.Screen name="record" options={{ title: 'Record', tabBarButton: RecordButton }} />
      <Tabs.Screen name="money" options={{ title: 'Money', tabBarIcon: drawn('pound') }} />
      <Tabs.Screen name="more" options={{ title: 'More', tabBarIcon: drawn('gate') }} />
    </Tabs>
  );
}

/** The tabs stay open, so they begin anew on another farm: they would give the all-clear for the one before. */
const OfThisFarm = ({ children }: { children: ReactElement }) => (
  <Boundary key={useWatched(farmsJoined)}>{children}</Boundary>
);

const drawn = (name: IconName) =>
  function TabIcon({ color }: { color: ColorValue }) {
    return <Icon name={name} size={24} color={color} />;
  };
