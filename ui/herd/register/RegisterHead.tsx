import { Pressable, StyleSheet, View } from 'react-native';
import { Text } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';

type Props = {
  title: string;
  onBack: () => void;
  /** Left out where there is nothing to pick from. */
  picking?: boolean;
  onPicking: (picking: boolean) => void;
};

/** The tab draws its own head: the navigation gives it none. */
export const RegisterHead = ({ title, onBack, picking, onPicking }: Props) => (
  <View style={styles.head}>
    <View style={styles.line}>
      <Pressable
        role="button"
        aria-label="Back"
        onPress={onBack}
        style={({ pressed }) => [styles.back, pressed && styles.pressed]}
      >
        <Text style={styles.words}>{'‹  Back'}</Text>
      </Pressable>
      {picking !== undefined && (
        <Pressable
          role="button"
          onPress={() => onPicking(!picking)}
          style={({ pressed }) => [styles.pick, pressed && styles.pressed]}
        >
          <Text style={styles.words}>{picking ? 'Cancel' : 'Select'}</Text>
        </Pressable>
      )}
    </View>
    <Text role="heading" style={styles.title}>
      {title}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  head: { gap: 12, marginBottom: 16 },
  line: { flexDirection: 'row', justifyContent: 'space-between' },
  back: {
    minHeight: touch.min,
    justifyContent: 'center',
    paddingHorizontal: 18,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.min / 2,
  },
  pick: { minHeight: touch.min, justifyContent: 'center', paddingLeft: 18 },
  pressed: { opacity: 0.85 },
  words: { fontWeight: '700', fontSize: 16 },
  title: { fontWeight: '800', fontSize: 24, lineHeight: 30 },
});
