import { Stack } from 'expo-router';
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { dropPhotos } from '@/lib/assistant/photos';
import { clearTovoChat } from '@/lib/store/talk/tovoChat';
import { RoundButton } from '@/ui/kit/RoundButton';
import { Sign } from '@/ui/kit/Sign';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';

type Props = { onNew: () => void };

/** The header's button. It is drawn once: with each letter typed below, the whole header would be drawn anew. */
export const NewChat = memo(function NewChat({ onNew }: Props) {
  const clear = async () => {
    if (!(await trySave(() => clearTovoChat()))) return;
    onNew();
    await dropPhotos().catch(() => {});
  };
  const button = () => (
    <View style={styles.low}>
      <RoundButton label="New chat" onPress={clear}>
        <Sign name="write" color={colors.ink} />
      </RoundButton>
    </View>
  );
  return <Stack.Screen options={{ headerRight: button }} />;
});

// An iPhone's header is lower than our buttons.
const styles = StyleSheet.create({ low: { height: 44, justifyContent: 'center' } });
