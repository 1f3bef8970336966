import { router } from 'expo-router';
import { View } from 'react-native';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body } from '@/ui/kit/text';

/** Where dead sheep of a counted group come off it: only a movement changes its count. */
export const CountedSheep = () => (
  <View>
    <Body>Sheep that you count by head aren't listed here: take them off under Movement.</Body>
    <Body>Keep the collector's paper for them: they aren't in the Fallen Stock Record.</Body>
    <LinkLine title="Record a movement ›" onPress={() => router.replace('/new/movement')} />
  </View>
);
