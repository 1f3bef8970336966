import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { HubRow } from '@/ui/kit/HubRow';
import { Screen } from '@/ui/kit/Screen';
import { Body, Slab } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { TITLES } from '@/ui/titles';

export default function Record() {
  return (
    <Screen
      title={
        <Slab role="heading" style={styles.title}>
          Record
        </Slab>
      }
      style={styles.page}
    >
      <Body style={styles.question}>What happened?</Body>
      <View style={styles.rows}>
        <HubRow
          icon="tag-change"
          title="Birth / Death / Movement"
          sub="Record livestock changes"
          onPress={() => router.push('/new/livestock')}
        />
        <HubRow
          icon="syringe"
          title="Treatment"
          sub="Into the medicine book"
          onPress={() => router.push('/new/treatment')}
        />
        <HubRow icon="scale" title="Weight" sub="Build the growth picture" onPress={() => router.push('/new/weight')} />
        <HubRow
          icon="calendar"
          title="Breeding"
          sub="Served, scanned, bulling, rams in"
          onPress={() => router.push('/new/breeding')}
        />
        <HubRow
          icon="clipboard"
          title={TITLES['new/note']}
          sub="About an animal or the farm"
          onPress={() => router.push('/new/note')}
        />
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: 22 },
  title: { fontSize: 28, marginBottom: 4 },
  question: { color: colors.flint, marginBottom: 18 },
  rows: { gap: 12 },
});
