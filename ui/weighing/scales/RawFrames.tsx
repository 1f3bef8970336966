import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { shareText } from '@/lib/device/share';
import { rawLog } from '@/lib/weighing/scales/scaleLink';
import { frameLine } from '@/lib/weighing/scales/scaleWords';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Mono } from '@/ui/kit/text';
import { tellFailure } from '@/ui/tellFailure';
import { useFrames } from './useScale';

const SHOWN = 15;

/** What the scale sends, as it comes: for one that can't be read. */
export function RawFrames() {
  const [open, setOpen] = useState(false);
  const frames = useFrames();
  return (
    <>
      <LinkLine
        title={`${open ? 'Hide' : "What it's sending"} (${frames.length})`}
        open={open}
        onPress={() => setOpen(!open)}
      />
      {open && (
        <Card style={styles.card}>
          {frames.length === 0 && <Body>Nothing yet.</Body>}
          {frames
            .slice(-SHOWN)
            .reverse()
            .map((frame, i) => (
              <Mono key={i}>{frameLine(frame)}</Mono>
            ))}
          <BigButton
            variant="ghost"
            title="Send this to Tavrel"
            onPress={() =>
              shareText(rawLog() || '(nothing received)').catch((error) => tellFailure("Couldn't share it", error))
            }
          />
        </Card>
      )}
    </>
  );
}

const styles = StyleSheet.create({ card: { gap: 8 } });
