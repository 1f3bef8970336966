import { StyleSheet, View } from 'react-native';
import { Part } from '@/dev/gallery/Part';
import { Icon, ICON_NAMES } from '@/ui/icons';
import { Card } from '@/ui/kit/Card';
import { Figure } from '@/ui/kit/Figure';
import { Figures } from '@/ui/kit/Figures';
import { IconDisc, LEVEL } from '@/ui/kit/IconDisc';
import { QrCode } from '@/ui/kit/QrCode';
import { TagBadge } from '@/ui/kit/TagBadge';
import { TagNo } from '@/ui/kit/TagNo';
import { BigNumber, Body, Heading, Hint, Label, Mono, Slab, Small, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

export const Words = () => (
  <>
    <Part name="text">
      <Text>Text: 24 ewes to bring in</Text>
      <Body>Body: the vet comes on Tuesday, and the cattle must be in the pen by nine o’clock.</Body>
      <Hint>Hint: scan its tag, or type the last digits.</Hint>
      <Small>Small: last sent at 07:45</Small>
      <Label>Label: Date of birth</Label>
      <Mono>Mono: 07:45</Mono>
      <Heading>Heading: Suckler cows</Heading>
      <Slab>Slab £12,345.60</Slab>
      <BigNumber>1,284</BigNumber>
    </Part>

    <Part name="Figure, Figures">
      <Figure>−£12,345,678,901,234.56</Figure>
      <Figures
        figures={[
          ['On farm', 384],
          ['Sold this year', 61],
          ['Paid late', '£1,250.00', colors.twine],
        ]}
      />
    </Part>

    <Part name="Card, TagNo, TagBadge">
      <Card style={styles.gap}>
        <TagNo tag="UK 123456 700001" />
        <TagNo tag="uk0123456 00042" size="l" />
        <TagNo tag="UK123456700001" size="l" />
        <TagNo tag="IE 15 1234567 8901" />
        <TagBadge text="tav-7k2m" />
        <TagBadge text="700001" size="l" />
      </Card>
    </Part>

    <Part name="QrCode">
      <QrCode value="https://example.com/join/TAV-7K2M" />
    </Part>
  </>
);

export const Icons = () => (
  <>
    <Part name="IconDisc">
      <View style={styles.line}>
        {(Object.keys(LEVEL) as (keyof typeof LEVEL)[]).map((level) => (
          <IconDisc key={level} name="clock" level={level} />
        ))}
        <IconDisc name="envelope" urgent size={44} />
        <IconDisc name="mic" size={56} />
        <IconDisc name="tovo" urgent size={80} />
      </View>
    </Part>

    <Part name={`Icon: ${ICON_NAMES.length}`}>
      <View style={styles.line}>
        {ICON_NAMES.map((name) => (
          <View key={name} style={styles.icon}>
            <View style={styles.sizes}>
              <Icon name={name} />
              <Icon name={name} size={48} />
            </View>
            <Mono style={styles.iconName}>{name}</Mono>
          </View>
        ))}
      </View>
    </Part>
  </>
);

const styles = StyleSheet.create({
  gap: { gap: 12 },
  line: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  icon: { width: 104, padding: 8, gap: 4, backgroundColor: colors.surface },
  sizes: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  iconName: { fontSize: 11 },
});
