import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtDate } from '@/lib/base/format';
import type { RunningSession } from '@/lib/weighing/session/runSession';
import { takeOff } from '@/lib/weighing/session/session';
import { BigButton } from '@/ui/kit/BigButton';
import { pageWide, useInsets } from '@/ui/kit/Frame';
import { LinkLine } from '@/ui/kit/LinkLine';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Live } from '@/ui/kit/Live';
import { Body, Heading, Label } from '@/ui/kit/text';
import { useWatchedPart } from '@/ui/kit/useWatched';
import { colors } from '@/ui/theme';
import { ScaleBar } from './ScaleBar';
import { useKeyboardUp } from './useKeyboardUp';
import { WeighCard } from './WeighCard';
import { WeighedRow } from './WeighedRow';
import { WhereRead } from './WhereRead';
import { useScaleState } from '../scales/useScale';

type Props = {
  running: RunningSession;
  onStop: () => unknown;
  onSave: () => unknown;
};

/** Why a weight went to nobody. Where the other answer is true, it says so of each animal. */
const UNKNOWN = { on: "its tag isn't known", before: 'no tag came up before it stepped on' };

/** Takes animal after animal, and shows those that were weighed. */
export function Weighing({ running, onStop, onSave }: Props) {
  const { shown, change } = running;
  // Not the whole session: a fast wand would have the list drawn at every key.
  const day = useWatchedPart(shown, (session) => session.day);
  const weighed = useWatchedPart(shown, (session) => session.weighed);
  const saving = useWatchedPart(shown, (session) => session.saving);
  const isKept = useWatchedPart(shown, (session) => session.isKept);
  const tagsRead = useWatchedPart(shown, (session) => session.tagsRead);
  const unplaced = useWatchedPart(shown, (session) => session.unplaced);
  const [isChanging, setIsChanging] = useState(false);
  const isConnected = useScaleState().status === 'connected';
  const { bottom } = useInsets();
  const isTyping = useKeyboardUp();
  const remove = useCallback((animalId: string) => change((now) => takeOff(now, animalId)), [change]);
  const count = weighed.length;
  return (
    <ListScreen
      card
      records={{ data: weighed, loaded: true, failed: false, reload: async () => true }}
      empty={null}
      header={
        <View style={styles.header}>
          <View style={styles.top}>
            <Heading style={styles.title}>{`Weigh session · ${fmtDate(day)}`}</Heading>
            <LinkLine title="Stop" disabled={saving} onPress={onStop} />
          </View>
          <ScaleBar counts={!!tagsRead} />
          <Live role="alert">
            {unplaced !== null && tagsRead && (
              <Body style={styles.unplaced}>
                {`The ${unplaced} kg isn't on the list: ${UNKNOWN[tagsRead]}. Type both in.`}
              </Body>
            )}
          </Live>
          {isConnected && !tagsRead && <WhereRead running={running} />}
          <WeighCard running={running} />
          <View style={styles.listTop}>
            <Label>{count ? `${count} weighed` : 'Nothing weighed yet'}</Label>
            {isConnected && tagsRead && (
              <LinkLine
                quiet
                title={tagsRead === 'on' ? 'Tags read on the scales' : 'Tags read before the scales'}
                open={isChanging}
                onPress={() => setIsChanging(!isChanging)}
              />
            )}
          </View>
          {isConnected && tagsRead && isChanging && (
            <WhereRead running={running} onAnswer={() => setIsChanging(false)} />
          )}
        </View>
      }
      foot={
        !isTyping && (
          <View style={[styles.foot, { paddingBottom: Math.max(12, bottom) }]}>
            {!isKept && (
              <Live role="alert">
                <Body style={styles.warning}>
                  This phone can’t keep these weights just now. Save them before you close the app.
                </Body>
              </Live>
            )}
            <BigButton
              title={saving ? 'Saving…' : count ? `Save — done (${count})` : 'Save — done'}
              off={saving || !count}
              onPress={onSave}
              style={styles.save}
            />
          </View>
        )
      }
    >
      {(entry) => (
        <WeighedRow key={entry.animalId} {...entry} day={day} newest={entry === weighed[0]} onTakeOff={remove} />
      )}
    </ListScreen>
  );
}

const styles = StyleSheet.create({
  header: { gap: 12, marginBottom: 8 },
  top: { flexDirection: 'row', alignItems: 'center', gap: 12, marginTop: -14, marginBottom: -4 },
  title: { flex: 1 },
  listTop: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 12,
  },
  foot: {
    gap: 8,
    paddingTop: 12,
    paddingHorizontal: 20,
    backgroundColor: colors.bg,
    borderTopWidth: 1,
    borderTopColor: colors.edge,
  },
  save: pageWide,
  unplaced: { color: colors.twine },
  warning: { ...pageWide, color: colors.twine },
});
