import { StyleSheet } from 'react-native';
import { isSure } from '@/lib/device/dialogs';
import { dropPending, pendingPhoto } from '@/lib/money/papers/pendingPhoto';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body } from '@/ui/kit/text';
import { takeOut } from '@/ui/trySave';
import { useOnReturn } from '@/ui/useRecords';
import { PaperPicture } from './PaperPicture';

/** A photo that was taken while the phone had closed the app. It may be of anything: whatever form it was for is gone. */
export function PendingPhoto({ onUse }: { onUse: () => Promise<unknown> }) {
  const { data: address, reload } = useOnReturn(pendingPhoto);
  if (!address) return null;

  const remove = async () => {
    if (!(await isSure('Delete this photo?', 'It’s nowhere else on your phone.', 'Delete'))) return;
    await takeOut(async () => {
      await dropPending();
      await reload();
    });
  };

  return (
    <Card style={styles.card}>
      <Body>Your phone closed Tavrel while you took this photo. It’s still here.</Body>
      <PaperPicture address={address} label="The photo you took" height={160} />
      <BigButton title="Use this photo" onPress={onUse} />
      <LinkLine title="Delete it" warns onPress={remove} />
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 10 } });
