import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { later, Part } from '@/dev/gallery/Part';
import { ActionTile } from '@/ui/kit/ActionTile';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { CrossButton } from '@/ui/kit/CrossButton';
import { LinkLine } from '@/ui/kit/LinkLine';
import { RemoveLine } from '@/ui/kit/RemoveLine';
import { RoundButton } from '@/ui/kit/RoundButton';
import { Sign } from '@/ui/kit/Sign';
import { colors } from '@/ui/theme';

export function Buttons() {
  const [presses, setPresses] = useState(0);
  const press = () => {
    setPresses((count) => count + 1);
    return later();
  };
  return (
    <>
      <Part name="BigButton, Pair">
        <BigButton title={`Pressed ${presses} times (2 seconds each)`} onPress={press} />
        <BigButton title="Not now" variant="ghost" />
        <BigButton title="Off" off />
        <BigButton title="Send the movement to the register and print the document for the lorry" />
        <Pair>
          <BigButton half far title="Yes" />
          <BigButton half far title="No" variant="ghost" />
        </Pair>
      </Part>

      <Part name="ActionTile">
        <View style={styles.tiles}>
          <ActionTile icon="record" title="Birth" sub="Calf or lambs" />
          <ActionTile icon="syringe" title="Treatment" sub="Medicine, dose, withdrawal" urgent />
        </View>
      </Part>

      <Part name="LinkLine">
        <View>
          <LinkLine title="Add another animal" icon="plus" onPress={later} />
          <LinkLine title="Remove this photo" warns onPress={later} />
          <LinkLine title="Sent. Send it again" quiet onPress={later} />
        </View>
      </Part>

      <Part name="RoundButton, Sign, CrossButton, RemoveLine">
        <View style={styles.signs}>
          <RoundButton dark label="Play" onPress={later}>
            <Sign name="play" color={colors.bg} />
          </RoundButton>
          <RoundButton dark label="Pause" onPress={later}>
            <Sign name="pause" color={colors.bg} />
          </RoundButton>
          <RoundButton label="Cancel" onPress={later}>
            <Sign name="cross" color={colors.ink} />
          </RoundButton>
          <Sign name="up" color={colors.ink} />
          <Sign name="write" color={colors.ink} />
          <CrossButton label="Remove item 1" onPress={later} />
          <RemoveLine label="Remove item 2" onPress={later} />
        </View>
      </Part>
    </>
  );
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  signs: { flexDirection: 'row', alignItems: 'center', gap: 16 },
});
