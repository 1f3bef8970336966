import { StyleSheet, View } from 'react-native';
import { groundLines, rainSoFar, type WeatherAlert, type WeatherReport } from '@/lib/land/weather/weather';
import { dayAndTime, nextDays, noAlerts } from '@/lib/land/weather/weatherWords';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { ListCard } from '@/ui/kit/ListCard';
import { Row } from '@/ui/kit/Row';
import { Sheet } from '@/ui/kit/Sheet';
import { Body, Label, Small, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = { report: WeatherReport; alerts: readonly WeatherAlert[]; open: boolean; onClose: () => void };

/** The farm's weather: what to plan round, how the ground is and the days to come. */
export function WeatherSheet({ report, alerts, open, onClose }: Props) {
  const rain = rainSoFar(report);
  const ground = groundLines(report.ground);
  const days = nextDays(report);
  return (
    <Sheet scrolls title={report.place ? `Weather · ${report.place}` : 'Weather'} open={open} onClose={onClose}>
      <View style={styles.parts}>
        <View>
          <Small>Met Office · {dayAndTime(report.fetchedAt)}</Small>
          {rain && <Body>{rain}</Body>}
        </View>
        {alerts.length ? (
          <ListCard>
            {alerts.map(({ key, icon, title, sub }) => (
              <Row key={key} icon={icon} title={title} sub={sub} />
            ))}
          </ListCard>
        ) : (
          <Body>{noAlerts(report)}</Body>
        )}
        {ground.length > 0 && (
          <View>
            <Label>The ground</Label>
            {ground.map((line) => (
              <Body key={line}>{line}</Body>
            ))}
            <Small>Modelled, not measured · Open-Meteo</Small>
          </View>
        )}
        {days.length > 0 && (
          <View>
            <Label>Next days</Label>
            <Card style={styles.days}>
              {days.map(({ day, max, min, rain: chance }) => (
                <View key={day} style={styles.day}>
                  <Text style={styles.name}>{day}</Text>
                  <Text style={styles.max}>{max}</Text>
                  <Text style={styles.min}>{min}</Text>
                  <Text style={styles.chance}>{chance}</Text>
                </View>
              ))}
            </Card>
          </View>
        )}
        <BigButton title="Done" onPress={onClose} />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  parts: { gap: 14 },
  days: { paddingVertical: 6 },
  day: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 12, paddingVertical: 8 },
  name: { flexGrow: 1, fontWeight: '700', fontSize: 16 },
  max: { minWidth: 36, textAlign: 'right', fontWeight: '700', fontSize: 16 },
  min: { minWidth: 36, textAlign: 'right', fontSize: 16, color: colors.flint },
  chance: { minWidth: 82, textAlign: 'right', fontSize: 16, color: colors.inkSoft },
});
