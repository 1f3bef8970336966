import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { readAgency } from '@/lib/herd/filing/agent';
import { IsAgent, WaitingForBcms } from '@/ui/herd/filing/AgentCards';
import { AgentForm } from '@/ui/herd/filing/AgentForm';
import { HubRow } from '@/ui/kit/HubRow';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body } from '@/ui/kit/text';
import { TITLES } from '@/ui/titles';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** Makes us the farm's agent with BCMS: the form to sign, and then how far that has come. */
export default function AppointAgent() {
  const agency = useRecords(readAgency);
  const [drawing, setDrawing] = useState(false);
  const { features, livestock } = usePack();
  if (!features.appointAgent)
    return (
      <Screen>
        <Body>{`Your cattle are registered with ${livestock.cattleRegister}, and Tavrel can’t be your agent there.`}</Body>
      </Screen>
    );
  return (
    <Screen scrollEnabled={!drawing}>
      {/* A signature goes from side to side, as a swipe back does. */}
      <Stack.Screen options={{ gestureEnabled: false }} />
      <Loaded records={agency}>
        {({ isAgent, sentOn, ...keeper }) => (
          <>
            {isAgent ? (
              <IsAgent />
            ) : sentOn ? (
              <WaitingForBcms sentOn={sentOn} />
            ) : (
              <AgentForm keeper={keeper} onDrawing={setDrawing} />
            )}
            <HubRow
              icon="passport"
              title={TITLES['bcms-login']}
              sub="Fills in cattle brought on by tag"
              onPress={() => router.push('/bcms-login')}
              style={styles.login}
            />
          </>
        )}
      </Loaded>
    </Screen>
  );
}

const styles = StyleSheet.create({ login: { marginTop: 24 } });
