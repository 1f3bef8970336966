import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { phoneLooksRight } from '@/lib/base/phone';
import { REGIONS, suggestRegion } from '@/lib/base/regions';
import { tell } from '@/lib/device/dialogs';
import { saveAboutYou, saveRegion, skipAboutYou } from '@/lib/link/farm/aboutYou';
import { BigButton } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Screen } from '@/ui/kit/Screen';
import { Body, Label } from '@/ui/kit/text';

const EXAMPLE_PHONE = '07700 900123';
const IRELAND = "Ireland is coming: for now the app runs on England's rules, so check deadlines against agfood.";

/** Asks, before the app opens for the first time, who the farmer is and where the farm lies. */
export function AboutYou({ onDone }: { onDone: () => void }) {
  const [name, setName] = useState('');
  const [phone, setPhone] = useState('');
  const [region, setRegion] = useState<string>(suggestRegion);
  const [busy, setBusy] = useState(false);

  /** Whatever can't be stored is asked again at the next start: nothing keeps the farmer out. */
  const finish = async (answer: () => Promise<unknown>) => {
    setBusy(true);
    await saveRegion(region).catch(() => {});
    await answer().catch(() => {});
    setBusy(false);
    onDone();
  };

  const save = () => {
    if (!name.trim() && !phone.trim()) return finish(skipAboutYou);
    if (!phone.trim() || phoneLooksRight(phone)) return finish(() => saveAboutYou(name, phone));
    return tell(
      'Your phone number',
      `That doesn't look like a phone number. Put it in as you'd dial it, like ${EXAMPLE_PHONE}.`,
    );
  };

  return (
    <Screen title="Before you start">
      <Body style={styles.why}>So we can ring and help if you ever get stuck. You can skip this.</Body>
      <Field
        label="Your name"
        placeholder="Sam Thornton"
        value={name}
        onChangeText={setName}
        autoCapitalize="words"
        autoCorrect={false}
        autoComplete="name"
      />
      <Field
        label="Your phone number"
        placeholder={EXAMPLE_PHONE}
        value={phone}
        onChangeText={setPhone}
        keyboardType="phone-pad"
        autoComplete="tel"
      />
      <Label>{"Where's the farm?"}</Label>
      <Chips options={REGIONS} value={region} onChange={setRegion} />
      {region === 'IE' && <Body>{IRELAND}</Body>}
      <View style={styles.end}>
        <BigButton title={busy ? 'Saving…' : 'Save and open Tavrel'} disabled={busy} onPress={save} />
        <LinkLine title="Skip for now" disabled={busy} onPress={() => finish(skipAboutYou)} />
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({
  why: { marginBottom: 20 },
  end: { marginTop: 18, gap: 6 },
});
