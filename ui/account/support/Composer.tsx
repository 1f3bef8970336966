import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { isSupportVideo } from '@/lib/store/talk/support';
import { ChatBox } from '@/ui/chat/ChatBox';
import { ChatFoot } from '@/ui/chat/ChatFoot';
import { Picture } from '@/ui/chat/Picture';
import { CrossButton } from '@/ui/kit/CrossButton';
import { Text } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import { ListeningBar } from '@/ui/voice/ListeningBar';
import { useComposer } from './useComposer';

type Props = {
  /** What the message begins as. */
  prefill: string;
  onSent: () => void;
};

/** Where the farmer writes to the support team. */
export function Composer({ prefill, onSent }: Props) {
  const { draft, setDraft, attachment, busy, voice, hasMessage, ...act } = useComposer(prefill, onSent);
  return (
    <ChatFoot
      tray={attachment && <Tray attachment={attachment} onRemove={act.remove} />}
      listening={
        voice.recording && (
          <ListeningBar
            levels={voice.levels}
            ms={voice.ms}
            onCancel={voice.cancel}
            onDone={act.stopVoice}
            doneLabel="Send voice note"
          />
        )
      }
      add={{ label: 'Add a photo or video', disabled: busy, onPress: act.add }}
      speak={{ label: 'Record a voice note', onPress: act.startVoice }}
      sends={hasMessage || busy}
      send={{ disabled: busy, onPress: act.send, sign: busy && <ActivityIndicator color={colors.bg} /> }}
    >
      <ChatBox label="Message Tavrel" value={draft} onChangeText={setDraft} />
    </ChatFoot>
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

const TILE = 54;
const styles = StyleSheet.create({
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
