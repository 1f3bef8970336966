import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { fmtCount } from '@/lib/base/format';
import { tell } from '@/lib/device/dialogs';
import { onSignal } from '@/lib/device/network';
import { EXAMPLE } from '@/lib/herd/filing/agent';
import { ctwsStatus, fillFromBcmsLive, saveCtwsLogin } from '@/lib/herd/filing/ctws';
import { metaOrNone } from '@/lib/store/meta';
import { LoginCard } from '@/ui/herd/filing/LoginCard';
import { BigButton } from '@/ui/kit/BigButton';
import { Field } from '@/ui/kit/Field';
import { Screen } from '@/ui/kit/Screen';
import { Settling } from '@/ui/kit/Settling';
import { Body } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useOnReturn, useRecords } from '@/ui/useRecords';

const readCph = () => metaOrNone('cph');

/** Gives the service host the farm's login to BCMS's web service; this phone keeps none of it. */
export default function BcmsLogin() {
  const status = useOnReturn(ctwsStatus);
  const holding = useRecords(readCph);
  const { answers, answer, typed } = useAnswers({ user: '', password: '', cph: null as string | null });
  const [saving, setSaving] = useState(false);
  const { reload } = status;
  useEffect(() => onSignal(() => void reload()), [reload]);
  const cph = answers.cph ?? holding.data ?? '';

  const save = async () => {
    const user = answers.user.trim();
    if (!user || !answers.password || !cph.trim())
      return tell('Three things needed', 'The user ID, the password and your holding number.');
    setSaving(true);
    const { ok, message } = await saveCtwsLogin(user, answers.password, cph.trim());
    if (ok) answer({ user: '', password: '' });
    const filled = ok ? await fillFromBcmsLive(true).catch(() => 0) : 0;
    setSaving(false);
    void status.reload();
    await tell(
      ok ? 'BCMS login' : "Didn't save",
      message + (filled ? `\n\nFilled in details for ${fmtCount(filled, 'animal')}.` : ''),
    );
  };

  return (
    <Screen>
      <Body style={styles.part}>{WHY}</Body>
      <LoginCard status={status} />
      <Settling moved={status.data}>
        <Field
          label={status.data?.saved ? 'New user ID (to change it)' : 'CTS Web Services user ID'}
          placeholder="123-456-789"
          {...typed('user')}
          {...NUMBERS}
        />
        <Field
          label="Password"
          secureTextEntry
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="current-password"
          textContentType="password"
          {...typed('password')}
        />
        <Field
          label="Holding (CPH)"
          placeholder={EXAMPLE.cph}
          value={cph}
          onChangeText={(text) => answer({ cph: text })}
          {...NUMBERS}
        />
        <Body style={styles.part}>{HOW_KEPT}</Body>
        <BigButton title={saving ? 'Saving…' : 'Save'} disabled={saving} onPress={save} />
      </Settling>
    </Screen>
  );
}

const NUMBERS = { autoCapitalize: 'none', autoCorrect: false, keyboardType: 'numbers-and-punctuation' } as const;

const WHY =
  "With this, Tavrel asks BCMS straight away for the breed, sex and date of birth of cattle you've brought on by tag alone — no waiting for the next morning.";
const HOW_KEPT =
  "This is the login BCMS sent you for farm software — not your CTS Online one. It's kept encrypted on Tavrel's server and never shown again.";

const styles = StyleSheet.create({ part: { marginBottom: 20 } });
