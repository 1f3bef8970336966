import { StyleSheet, View } from 'react-native';
import { openAppSettings } from '@/lib/device/links';
import { reminderStatus, rescheduleDeadlineNotifications, sendTestReminder } from '@/lib/today/reminders';
import { Icon } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { useOnReturn } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** Gets the farmer to allow notices; gone once they are allowed. */
export function RemindersCard() {
  const { data: status, reload } = useOnReturn(reminderStatus);
  const { features, livestock } = usePack();

  const turnOn = async () => {
    if (!(await sendTestReminder())) return openAppSettings();
    await rescheduleDeadlineNotifications();
    await reload();
  };

  if (!status || status.granted) return null;
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Icon name="calendar" />
        <Heading>Reminders</Heading>
      </View>
      <Body>
        {`Off. ${features.passports ? 'Passport windows' : 'Births to register'} and ${livestock.cattleRegister} deadlines can't reach your lock screen until notifications are allowed.`}
      </Body>
      <BigButton variant="ghost" title="Turn reminders on" onPress={() => void turnOn()} />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
});
