import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import type { IconName } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { IconDisc } from '@/ui/kit/IconDisc';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading, Small } from '@/ui/kit/text';

type Product = {
  icon: IconName;
  name: string;
  about: string;
  /** What the farmer can send us of it, as it stands or changed. */
  message: string;
};

const PRODUCTS: readonly Product[] = [
  {
    icon: 'tag',
    name: 'Ear tags',
    about:
      'Official cattle and sheep tags for your herd or flock mark. Order new ones before calving or lambing, or a replacement from the animal’s page.',
    message: "I'd like to order my ear tags through Tavrel when it's ready.",
  },
  {
    icon: 'wand',
    name: 'Tavrel wand',
    about: 'A stick reader that puts each tag straight into the app as you read it, at the crush or in the field.',
    message: "I'm interested in the Tavrel wand.",
  },
  {
    icon: 'scale',
    name: 'Tavrel load bars',
    about:
      'Load bars that weigh straight to your phone, with no indicator to buy. Pair any wand and each weight goes on the right animal.',
    message: "I'm interested in the Tavrel load bars.",
  },
];

/** The kit that is being made for the app, and a way to ask for it. */
export default function Products() {
  return (
    <Screen style={styles.page}>
      <Body>Kit we’re making for Tavrel. Tell us what you’d use and you’ll be first to hear.</Body>
      {PRODUCTS.map(({ icon, name, about, message }) => (
        <Card key={name} style={styles.card}>
          <View style={styles.head}>
            <IconDisc name={icon} size={44} />
            <View style={styles.name}>
              <Heading>{name}</Heading>
              <Small>Coming soon</Small>
            </View>
          </View>
          <Body>{about}</Body>
          <BigButton
            title="I'm interested"
            aria-label={`I'm interested: ${name}`}
            variant="ghost"
            onPress={() => router.push({ pathname: '/support', params: { prefill: message } })}
          />
        </Card>
      ))}
    </Screen>
  );
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  card: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  name: { flex: 1 },
});
