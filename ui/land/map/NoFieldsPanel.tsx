import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { Coming } from '@/ui/kit/Coming';
import { Body } from '@/ui/kit/text';
import type { Records } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';
import { Panel, PanelPage } from './Panel';

/** The first thing that a farm without fields sees. Those that are still to come must not be brought in twice. */
export function NoFieldsPanel({ coming }: Pick<Records<unknown>, 'coming'>) {
  const from = usePack().features.rpaImport ? 'the RPA with your SBI' : 'your fields file';
  return coming ? (
    <View style={styles.coming}>
      <Coming when={coming} />
    </View>
  ) : (
    <Panel title="Put your farm on the map">
      <PanelPage>
        <Body>{`Bring your fields in from ${from}, or tap a field and drag its corners to fit.`}</Body>
        <BigButton title="Bring in my fields" onPress={() => router.push('/field-import')} />
        <BigButton variant="ghost" title="Pick a field on the map" onPress={() => router.push('/field-draw')} />
      </PanelPage>
    </Panel>
  );
}

const styles = StyleSheet.create({ coming: { padding: 8 } });
