import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { Offer } from '@/lib/land/importFields';
import { areaText } from '@/lib/store/land/areaUnit';
import { Tick } from '@/ui/kit/Row';
import { Small } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import { colors, touch } from '@/ui/theme';

type Props = {
  offer: Offer;
  ticked: boolean;
  name: string;
  onTick: (key: string) => void;
  onFocus: (key: string) => void;
  onType: (key: string, name: string) => void;
};

/** A parcel to tick and to name. A large farm has hundreds, and only the one being typed in is drawn anew. */
export const ParcelRow = memo(function ParcelRow({ offer, ticked, name, onTick, onFocus, onType }: Props) {
  const { key, called, areaHa, description, known } = offer;
  const label = `Name (parcel ${called})`;
  return (
    <View style={styles.row}>
      <Pressable
        role="checkbox"
        aria-checked={ticked}
        aria-label={`Parcel ${called}`}
        onPress={() => onTick(key)}
        style={({ pressed }) => [styles.tick, pressed && styles.pressed]}
      >
        <Tick on={ticked} />
      </Pressable>
      <View style={styles.words}>
        <TextBox
          aria-label={label}
          placeholder={label}
          autoCapitalize="words"
          autoCorrect={false}
          value={name}
          onFocus={() => onFocus(key)}
          onChangeText={(text) => onType(key, text)}
        />
        <Small style={styles.about}>{[areaText(areaHa), description].filter(Boolean).join(' · ')}</Small>
        {known.length > 0 && <Small style={styles.known}>{`Already on your map: ${known.join(', ')}`}</Small>}
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', marginBottom: 12 },
  tick: { width: touch.min, height: touch.min, justifyContent: 'center', paddingLeft: 6 },
  pressed: { opacity: 0.85 },
  words: { flex: 1 },
  about: { marginTop: 4, marginLeft: 4 },
  known: { marginLeft: 4, fontWeight: '700', color: colors.ink },
});
