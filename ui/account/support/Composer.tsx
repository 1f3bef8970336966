import { ActivityIndicator, StyleSheet, View, type TextStyle } from 'react-native';
import { isSupportVideo } from '@/lib/store/talk/support';
import { Icon } from '@/ui/icons';
import { CrossButton } from '@/ui/kit/CrossButton';
import { pageWide, useInsets } from '@/ui/kit/Frame';
import { Settling } from '@/ui/kit/Settling';
import { Text, TextInput } from '@/ui/kit/text';
import { colors, radius, touch } from '@/ui/theme';
import { ListeningBar } from '@/ui/voice/ListeningBar';
import { RoundButton } from '@/ui/voice/RoundButton';
import { Sign } from '@/ui/voice/Sign';
import { Picture } from './Picture';
import { useComposer } from './useComposer';

type Props = {
  /** What the message begins as. */
  prefill: string;
  onSent: () => void;
};

/** Where the farmer writes to the support team. It stands at the screen's foot, above the keyboard. */
export function Composer({ prefill, onSent }: Props) {
  const { draft, setDraft, attachment, busy, voice, hasMessage, ...act } = useComposer(prefill, onSent);
  const { bottom } = useInsets();
  const sends = hasMessage || busy;
  return (
    <View style={[styles.foot, { paddingBottom: 8 + bottom }]}>
      <View style={styles.inside}>
        {attachment && <Tray attachment={attachment} onRemove={act.remove} />}
        <Settling moved={voice.recording} style={styles.row}>
          {voice.recording ? (
            <ListeningBar
              levels={voice.levels}
              ms={voice.ms}
              onCancel={voice.cancel}
              onDone={act.stopVoice}
              doneLabel="Send voice note"
            />
          ) : (
            <>
              <RoundButton label="Add a photo or video" disabled={busy} onPress={act.add}>
                <Icon name="plus" />
              </RoundButton>
              <TextInput
                multiline
                aria-label="Message Tavrel"
                placeholder="Message Tavrel"
                value={draft}
                onChangeText={setDraft}
                style={[styles.input, growing]}
              />
              {/* The second of two quick taps on one would press the other. */}
              <Settling moved={sends}>
                {sends ? (
                  <RoundButton key="send" dark label="Send" disabled={busy} onPress={act.send}>
                    {busy ? <ActivityIndicator color={colors.bg} /> : <Sign name="up" color={colors.bg} />}
                  </RoundButton>
                ) : (
                  <RoundButton key="speak" dark label="Record a voice note" onPress={act.startVoice}>
                    <Icon name="mic" color={colors.bg} />
                  </RoundButton>
                )}
              </Settling>
            </>
          )}
        </Settling>
      </View>
    </View>
  );
}

function Tray({ attachment, onRemove }: { attachment: string; onRemove: () => void }) {
  const isVideo = isSupportVideo(attachment);
  return (
    <View style={styles.tray}>
      {isVideo ? (
        <View style={styles.tile}>
          <Text style={styles.sign}>▶</Text>
        </View>
      ) : (
        <Picture address={attachment} size={TILE} />
      )}
      <Text style={styles.ready}>{isVideo ? 'Video ready to send' : 'Photo ready to send'}</Text>
      <CrossButton label="Remove" onPress={onRemove} />
    </View>
  );
}

// On the phone the box grows with its text by itself; a browser has to be told.
const growing = { fieldSizing: 'content' } as unknown as TextStyle;

const TILE = 54;
const styles = StyleSheet.create({
  foot: {
    paddingTop: 8,
    paddingHorizontal: 10,
    borderTopWidth: 1,
    borderTopColor: colors.rule,
    backgroundColor: colors.bg,
  },
  inside: { ...pageWide, gap: 8 },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 6 },
  input: {
    flex: 1,
    minHeight: touch.min,
    maxHeight: 140,
    paddingHorizontal: 16,
    paddingVertical: 15,
    fontSize: 17,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.min / 2,
  },
  tray: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 6, paddingRight: 16 },
  tile: {
    width: TILE,
    height: TILE,
    borderRadius: radius.chip,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.ink,
  },
  sign: { fontSize: 20, color: colors.bg },
  ready: { flex: 1, fontWeight: '700', fontSize: 15 },
});
