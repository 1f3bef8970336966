import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import { BCMS_EMAIL, EXAMPLE, keepKeeper, sendForm, trimmed, whatItLacks, type Keeper } from '@/lib/herd/filing/agent';
import { getFarmCode } from '@/lib/link/call';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { SignaturePad, type Stroke } from '@/ui/kit/SignaturePad';
import { Body, Heading, Label, Small } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';

/** BCMS's form, filled in with what the farm knows of its keeper until something else is typed. */
export function AgentForm({ keeper, onDrawing }: { keeper: Keeper; onDrawing: (drawing: boolean) => void }) {
  const { answers, typed } = useAnswers<Partial<Keeper>>({});
  const [strokes, setStrokes] = useState<Stroke[]>([]);
  const [size, setSize] = useState({ width: 0, height: 0 });
  const [sending, setSending] = useState(false);
  const field = (name: keyof Keeper) => ({
    ...typed(name),
    value: answers[name] ?? keeper[name],
    placeholder: EXAMPLE[name],
  });

  const signAndSend = async () => {
    const details = trimmed({ ...keeper, ...answers });
    const signature = { strokes, ...size };
    const joinCode = await getFarmCode();
    const lack = whatItLacks(details, signature, joinCode);
    if (lack) return tell(...lack);
    setSending(true);
    const kept = await trySave(() => keepKeeper(details));
    const outcome = kept && (await sendForm(joinCode!, details, signature));
    setSending(false);
    if (outcome?.sent) setStrokes([]);
    if (outcome) await tell(...outcome.words);
  };

  return (
    <View>
      <Body style={styles.part}>{WHY}</Body>
      <Heading style={styles.heading}>Your details, as BCMS have them</Heading>
      <Field label="CPH number" autoCorrect={false} {...field('cph')} />
      <Field
        label="Your name — title, initials, surname"
        autoCapitalize="words"
        autoCorrect={false}
        {...field('name')}
      />
      <Field multiline label="Holding address, with postcode" autoCapitalize="words" {...field('address')} />
      <Small style={styles.part}>
        Match what&apos;s on your BCMS letters. A different address can hold the form up.
      </Small>
      <Heading style={styles.heading}>What you&apos;re signing</Heading>
      <Card style={[styles.card, styles.part]}>
        <Body>{DECLARATION}</Body>
        <Body style={styles.plain}>{IN_PLAIN_WORDS}</Body>
      </Card>
      <Label style={styles.heading}>Keeper&apos;s signature</Label>
      <SignaturePad
        value={strokes}
        onChange={setStrokes}
        onSize={(width, height) => setSize({ width, height })}
        onDrawing={onDrawing}
      />
      <BigButton
        title={sending ? 'Sending…' : 'Sign and send to BCMS'}
        disabled={sending}
        onPress={signAndSend}
        style={styles.send}
      />
      <Small>
        {`Goes to ${BCMS_EMAIL} from Tavrel with our agent reference, dated today, our half signed too. A copy is kept with your farm's documents.`}
      </Small>
    </View>
  );
}

const WHY =
  "Tavrel is a registered BCMS agent. Appoint us and your movements, births and deaths are filed for you when you tap File it. It takes one form — BCMS's own CTSW2 — and you sign it here.";
const DECLARATION =
  'I authorise the above to act on my/our behalf in dealing with the British Cattle Movement Service (BCMS) in respect of birth registrations and movements. And to carry out any other transactions using the Cattle Tracing System (CTS) Online website to access and update my records. I/we understand that any information given by him/her will be deemed to have been provided by me/us and I/we will be subject to any penalties arising from the regulations which apply.';
const IN_PLAIN_WORDS =
  "In plain words: what we file counts as filed by you, and you stay responsible for it being right and on time. That's how every BCMS agent works — an accountant's the same with HMRC. Tavrel keeps showing you what's owed either way.";

const styles = StyleSheet.create({
  part: { marginBottom: 24 },
  heading: { marginBottom: 12 },
  card: { gap: 12 },
  plain: { color: colors.ink },
  send: { marginTop: 18, marginBottom: 12 },
});
