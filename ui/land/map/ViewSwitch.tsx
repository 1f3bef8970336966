import { Pressable, StyleSheet, View } from 'react-native';
import { takenText } from '@/lib/land/lookUps/space';
import { chosen } from '@/ui/kit/chosen';
import { Live } from '@/ui/kit/Live';
import { Text } from '@/ui/kit/text';
import { colors, radius, touch } from '@/ui/theme';
import { Caption } from './Caption';
import { overMap } from './overMap';
import type { Space, SpaceView } from './useSpace';

const VIEWS = [
  { key: 'map', label: 'Map' },
  { key: 'true', label: 'From space' },
  { key: 'green', label: 'Greenness' },
] as const satisfies readonly { key: SpaceView; label: string }[];

type Props = Pick<Space, 'view' | 'show'>;

/** What the ground is drawn with: the map's own pictures, or the latest from a satellite. */
export const ViewSwitch = ({ view, show }: Props) => (
  <View role="group" aria-label="What the map shows" style={styles.switch}>
    {VIEWS.map(({ key, label }) => (
      <Pressable
        key={key}
        role="button"
        {...chosen(key === view)}
        onPress={() => void show(key)}
        style={({ pressed }) => [styles.view, key === view && styles.on, pressed && styles.pressed]}
      >
        <Text style={[styles.label, key === view && styles.onLabel]}>{label}</Text>
      </Pressable>
    ))}
  </View>
);

/** Says which picture lies on the ground and of when it is, or that the next is being fetched. */
export const PictureTag = ({ picture, finding }: Pick<Space, 'picture' | 'finding'>) =>
  (finding || picture) && (
    <Live role="status" style={styles.tag}>
      {finding && <Caption style={styles.words}>Finding the latest clear picture…</Caption>}
      {picture && (
        <Caption style={styles.words}>
          {picture.kind === 'true' ? 'Photo from space' : 'Greenness'} · {takenText(picture.taken)}
        </Caption>
      )}
      {picture && <Caption style={styles.credit}>Copernicus Sentinel-2 · 10 m</Caption>}
    </Live>
  );

const styles = StyleSheet.create({
  switch: { ...overMap, flexDirection: 'row', flexWrap: 'wrap', maxWidth: '100%', overflow: 'hidden' },
  view: { minWidth: touch.min, minHeight: touch.min, justifyContent: 'center', paddingHorizontal: 9 },
  on: { backgroundColor: colors.ink },
  pressed: { opacity: 0.7 },
  label: { fontWeight: '600', fontSize: 14, textAlign: 'center', color: colors.inkSoft },
  onLabel: { fontWeight: '700', color: colors.bg },
  tag: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    paddingHorizontal: 10,
    paddingVertical: 5,
    backgroundColor: colors.surface,
    borderRadius: radius.chip,
  },
  words: { fontSize: 13.5, lineHeight: 18, color: colors.ink },
  credit: { fontSize: 12, lineHeight: 16 },
});
