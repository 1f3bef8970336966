import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '@/ui/icons';
import { pageWide, useInsets } from '@/ui/kit/Frame';
import { RoundButton } from '@/ui/kit/RoundButton';
import { Settling } from '@/ui/kit/Settling';
import { Sign } from '@/ui/kit/Sign';
import { colors } from '@/ui/theme';

type Press = { label: string; disabled?: boolean; onPress: () => unknown };

type Props = {
  /** Drawn behind all of it. */
  ground?: ReactNode;
  /** What goes along with the message. */
  tray?: ReactNode;
  /** Stands in place of the box and its buttons for as long as somebody is listened to. */
  listening?: ReactNode;
  add: Press;
  speak: Press;
  /** Its sign is an arrow, where it has none of its own. */
  send: Omit<Press, 'label'> & { sign?: ReactNode };
  /** There is something to send: that button stands in place of the microphone. */
  sends: boolean;
  /** The box that is typed in. */
  children: ReactNode;
};

/** Where the farmer writes and speaks. It stands at the foot of a conversation, above the keyboard. */
export function ChatFoot({ ground, tray, listening, add, speak, send, sends, children }: Props) {
  const { bottom } = useInsets();
  return (
    <View style={[styles.foot, { paddingBottom: 8 + bottom }]}>
      {ground}
      <View style={styles.inside}>
        {tray}
        <Settling moved={!!listening} style={styles.row}>
          {listening || (
            <>
              <RoundButton {...add}>
                <Icon name="plus" />
              </RoundButton>
              {children}
              {/* The second of two quick taps on one would press the other. */}
              <Settling moved={sends}>
                {sends ? (
                  <RoundButton key="send" dark label="Send" disabled={send.disabled} onPress={send.onPress}>
                    {send.sign || <Sign name="up" color={colors.bg} />}
                  </RoundButton>
                ) : (
                  <RoundButton key="speak" dark {...speak}>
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
});
