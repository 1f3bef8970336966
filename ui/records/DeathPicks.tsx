import { memo, useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { aboutUntagged } from '@/lib/herd/tags/untagged';
import type { FallenStockEntry } from '@/lib/store/herd/reports';
import { boxLook } from '@/ui/kit/ListBox';
import { Row } from '@/ui/kit/Row';
import { TagNo } from '@/ui/kit/TagNo';
import { colors } from '@/ui/theme';

type Props = {
  /** The latest first. */
  deaths: readonly FallenStockEntry[];
  /** The picked one's report. */
  value: string | null;
  onPick: (picked: { reportId: string }) => void;
};

/** One death to pick. The list opens at its end, where the carcase lies that has waited longest. */
export function DeathPicks({ deaths, value, onPick }: Props) {
  const list = useRef<ScrollView>(null);
  const opened = useRef(false);
  const open = () => {
    if (!opened.current) list.current?.scrollToEnd({ animated: false });
    opened.current = true;
  };
  return (
    <ScrollView
      ref={list}
      nestedScrollEnabled
      keyboardShouldPersistTaps="handled"
      onContentSizeChange={open}
      style={styles.box}
    >
      {deaths.map((death, i) => (
        <View key={death.reportId} style={i > 0 && styles.ruled}>
          <Death death={death} picked={death.reportId === value} onPick={onPick} />
        </View>
      ))}
    </ScrollView>
  );
}

type DeathProps = Pick<Props, 'onPick'> & { death: FallenStockEntry; picked: boolean };

// Where no collector was ever put down there are hundreds, and they stand above boxes to type in.
const Death = memo(function Death({ death, picked, onPick }: DeathProps) {
  const { reportId, animalTag, diedOn, needsBseSampling } = death;
  return (
    <Row
      title={<TagNo tag={animalTag} picked={picked} />}
      sub={[...aboutUntagged(death), `Died ${diedOn}`, needsBseSampling && 'over 48 months, needs BSE sampling']
        .filter(Boolean)
        .join(' · ')}
      picked={picked}
      onPress={() => onPick({ reportId })}
    />
  );
});

const styles = StyleSheet.create({
  box: { ...boxLook, flexGrow: 0, marginTop: 8, marginBottom: 18 },
  ruled: { borderTopWidth: 1, borderTopColor: colors.track },
});
