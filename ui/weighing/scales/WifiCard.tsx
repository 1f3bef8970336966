import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { connectWifi, type FoundHead } from '@/lib/weighing/scales/scaleLink';
import { readAddress } from '@/lib/weighing/scales/scaleWords';
import { askAndFind } from '@/lib/weighing/scales/wifiHead';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { Row } from '@/ui/kit/Row';

const join = ({ host, port }: FoundHead) => connectWifi(host, port, 'TW-3');

/** Finds a weigh head on its own Wi-Fi, or takes its address. */
export function WifiCard({ busy }: { busy: boolean }) {
  const [heads, setHeads] = useState<readonly FoundHead[]>();
  const [typed, setTyped] = useState('');
  const address = readAddress(typed);
  const find = async () => {
    const found = await askAndFind();
    if (found) setHeads(found);
  };
  return (
    <Card style={styles.card}>
      <BigButton
        variant="ghost"
        title={busy ? 'Looking…' : 'Gallagher TW-3? Connect over WiFi'}
        disabled={busy}
        onPress={find}
      />
      {heads?.map((head) => (
        <Row
          key={head.port}
          card
          title={`${head.host} · port ${head.port}`}
          value="Connect ›"
          onPress={() => join(head)}
        />
      ))}
      {heads && (
        <>
          <Field
            label="Or type its address"
            placeholder="192.168.1.1:20108"
            keyboardType="numbers-and-punctuation"
            autoCapitalize="none"
            autoCorrect={false}
            value={typed}
            onChangeText={setTyped}
          />
          <BigButton variant="ghost" title="Connect" off={!address} onPress={() => address && join(address)} />
        </>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 12 } });
