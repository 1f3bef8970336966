import { StyleSheet, View } from 'react-native';
import type { PendingPhoto } from '@/lib/assistant/photos';
import { ChatBox } from '@/ui/chat/ChatBox';
import { ChatFoot } from '@/ui/chat/ChatFoot';
import { Picture } from '@/ui/chat/Picture';
import { CrossButton } from '@/ui/kit/CrossButton';
import { ListeningBar } from '@/ui/voice/ListeningBar';
import { Fill, HavingALook } from './HavingALook';
import type { Question } from './useQuestion';

type Props = {
  question: Question;
  /** Since when the assistant is at work; null while he is free. */
  since: number | null;
};

/** Where the farmer asks the assistant. */
export function Composer({ question, since }: Props) {
  const { input, setInput, photos, talk } = question;
  return (
    <ChatFoot
      ground={since !== null && <Fill key={since} since={since} />}
      tray={photos.length > 0 && <Tray photos={photos} onRemove={question.removePhoto} />}
      listening={talk.talking && <ListeningBar {...talk} onCancel={talk.cancelTalk} onDone={talk.stopTalk} />}
      add={{ label: 'Add a photo', onPress: question.addPhoto }}
      speak={{ label: 'Talk to Tovo', onPress: talk.startTalk }}
      sends={question.hasQuestion}
      send={{ disabled: since !== null, onPress: () => question.ask() }}
    >
      {since === null ? (
        <ChatBox label="Ask Farmer Tovo" value={input} onChangeText={setInput} />
      ) : (
        <HavingALook key={since} since={since} />
      )}
    </ChatFoot>
  );
}

type TrayProps = { photos: readonly PendingPhoto[]; onRemove: (photo: PendingPhoto) => void };

const Tray = ({ photos, onRemove }: TrayProps) => (
  <View style={styles.tray}>
    {photos.map((photo) => (
      <View key={photo.uri} style={styles.photo}>
        <Picture address={photo.uri} size={TILE} />
        <CrossButton label="Remove photo" onPress={() => onRemove(photo)} />
      </View>
    ))}
  </View>
);

const TILE = 54;
const styles = StyleSheet.create({
  tray: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, paddingHorizontal: 6 },
  photo: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingRight: 8 },
});
