import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { mediumOf } from '@/lib/account/support/media';
import { isSame } from '@/lib/base/same';
import { resendSupport } from '@/lib/link/support/supportQueue';
import { voiceSeconds, type SupportMessage } from '@/lib/store/talk/support';
import { Picture } from '@/ui/chat/Picture';
import { Said } from '@/ui/chat/Said';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Mono, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';
import { VoiceNote } from '@/ui/voice/VoiceNote';
import { linkTo, play } from './play';
import { VideoButton } from './VideoButton';

type Props = { message: SupportMessage };

/** Each reading gives all messages anew, though few of them changed. */
export const Message = memo(
  function Message({ message }: Props) {
    const { role, body, sent, id } = message;
    return (
      <Said by={role === 'team' ? 'Tavrel' : undefined} text={body} media={<Medium message={message} />}>
        {sent === 0 && <Mono style={styles.waiting}>Waiting for signal…</Mono>}
        {sent < 0 && (
          <View style={styles.refused}>
            <Small style={styles.warning}>This didn’t go: it was refused.</Small>
            <LinkLine title="Try again" onPress={() => trySave(() => resendSupport(id))} />
          </View>
        )}
      </Said>
    );
  },
  (was, now) => isSame(was, now),
);

function Medium({ message }: Props) {
  const { id, imageUri, imagePath } = message;
  switch (mediumOf(message)) {
    case 'voice':
      return (
        <VoiceNote
          id={id}
          uri={imageUri}
          getUri={imagePath ? () => linkTo(imagePath) : undefined}
          seconds={voiceSeconds(imageUri)}
        />
      );
    case 'video':
      return <VideoButton onPress={() => play(message)} />;
    case 'picture':
      return <Picture address={imageUri!} />;
    case 'coming':
      return <Body style={styles.coming}>Photo</Body>;
    default:
      return null;
  }
}

const styles = StyleSheet.create({
  waiting: { textAlign: 'right' },
  refused: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', alignItems: 'center', columnGap: 14 },
  warning: { color: colors.twine },
  coming: { fontStyle: 'italic' },
});
