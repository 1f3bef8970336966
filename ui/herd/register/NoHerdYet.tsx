import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { IconDisc } from '@/ui/kit/IconDisc';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { usePack } from '@/ui/useRegion';

/** Where there are no animals: how they come in, or with us as the farm's BCMS agent that its cattle will. */
export function NoHerdYet({ agent }: { agent: boolean }) {
  const { appointAgent } = usePack().features;
  return (
    <View style={styles.none}>
      {!appointAgent ? (
        <Body style={styles.grey}>No animals yet. Bring them in from any list of your herd.</Body>
      ) : agent ? (
        <Card style={styles.coming}>
          <IconDisc name="cloud" />
          <View style={styles.words}>
            <Heading>Your herd is on its way from BCMS.</Heading>
            <Body style={styles.grey}>{COMING}</Body>
          </View>
        </Card>
      ) : (
        <>
          <Body style={styles.grey}>
            No animals yet. Make Tavrel your BCMS agent and your herd comes in from BCMS by itself.
          </Body>
          <BigButton
            title="Appoint us as your agent to add your livestock"
            onPress={() => router.push('/appoint-agent')}
          />
        </>
      )}
      <ImportHerdButton />
    </View>
  );
}

/** The way in for stock that is on the farm already: by a movement, its arrival would be reported. */
export const ImportHerdButton = () => (
  <BigButton variant="ghost" title="Import your herd" onPress={() => router.push('/import-herd')} />
);

const COMING = "We're your agent now. Your animals come in by themselves once BCMS send us your list.";

const styles = StyleSheet.create({
  coming: { flexDirection: 'row', gap: 14 },
  words: { flex: 1, gap: 4 },
  none: { gap: 14 },
  grey: { color: colors.flint },
});
