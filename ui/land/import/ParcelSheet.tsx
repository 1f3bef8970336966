import { router } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { fmtCount } from '@/lib/base/format';
import { tell } from '@/lib/device/dialogs';
import { addNamed, firstNames, type Found, type Offer } from '@/lib/land/importFields';
import { BigButton } from '@/ui/kit/BigButton';
import { pageWide, useInsets } from '@/ui/kit/Frame';
import { Body, Heading } from '@/ui/kit/text';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { useInFront } from '@/ui/kit/useInFront';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { ParcelRow } from './ParcelRow';

type Props = {
  found: Found;
  ticked: ReadonlySet<string>;
  onTick: (key: string) => void;
  /** The farmer begins to name that parcel. */
  onName: (key: string) => void;
};

/** The list below the map, and the button that puts its ticked parcels on it. */
export function ParcelSheet({ found: { offers, from }, ticked, onTick, onName }: Props) {
  const [names, setNames] = useState(() => firstNames(offers));
  const list = useRef<FlatList<Offer>>(null);
  const typing = useRef(-1);
  const [saving, setSaving] = useState(false); // and saved: it is left then
  useAskToLeave(
    offers.some(({ key, name = '' }) => names[key] !== name),
    saving,
  );
  const inFront = useInFront();
  const { bottom } = useInsets();

  const type = useCallback((key: string, name: string) => setNames((was) => ({ ...was, [key]: name })), []);
  const begin = useCallback(
    (key: string) => {
      typing.current = offers.findIndex((offer) => offer.key === key);
      onName(key);
    },
    [offers, onName],
  );
  /** The keyboard takes the lower part of the list, and may cover the box that it is for. */
  const keepInSight = () => {
    if (typing.current >= 0) list.current?.scrollToIndex({ index: typing.current, viewOffset: 10, animated: false });
  };

  const add = async () => {
    const picked = offers.filter(({ key }) => ticked.has(key));
    if (!picked.length) return tell('Tick at least one field');
    if (saving) return;
    setSaving(true);
    if (!(await trySave(() => addNamed(picked, names, from)))) return setSaving(false);
    await inFront();
    router.replace('/map');
  };

  return (
    <View style={styles.sheet}>
      <FlatList
        ref={list}
        data={offers}
        keyboardShouldPersistTaps="handled"
        initialNumToRender={6}
        windowSize={5}
        onLayout={keepInSight}
        style={styles.list}
        contentContainerStyle={styles.inside}
        ListHeaderComponent={
          <View style={styles.head}>
            <Heading>{`${ticked.size} of ${offers.length} ticked`}</Heading>
            <Body>{HOW}</Body>
          </View>
        }
        renderItem={({ item }) => (
          <ParcelRow
            offer={item}
            ticked={ticked.has(item.key)}
            name={names[item.key]!}
            onTick={onTick}
            onFocus={begin}
            onType={type}
          />
        )}
      />
      <View style={[styles.foot, { paddingBottom: 10 + bottom }]}>
        <BigButton title={saving ? 'Saving…' : `Add ${fmtCount(ticked.size, 'field')}`} onPress={add} />
      </View>
    </View>
  );
}

const HOW =
  "Tap a field on the map to leave it out (tiny bits like yards start unticked). Give each the name you'd tell a contractor — you can do it later too.";

const styles = StyleSheet.create({
  sheet: { flexShrink: 1, maxHeight: 380, backgroundColor: colors.bg },
  list: { flexGrow: 0, flexShrink: 1 },
  inside: { ...pageWide, padding: 14 },
  head: { gap: 4, marginBottom: 10 },
  foot: { ...pageWide, paddingHorizontal: 14, paddingTop: 10, borderTopWidth: 1, borderTopColor: colors.track },
});
