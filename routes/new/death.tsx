import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { todayHere } from '@/lib/base/days';
import { tidyPhone } from '@/lib/base/phone';
import { isWithBcms } from '@/lib/base/regions';
import { untilDay } from '@/lib/base/untilDay';
import { choose, isSure } from '@/lib/device/dialogs';
import { openLink } from '@/lib/device/links';
import { leavePassports, newDeath, readDeathForm, saveDeaths } from '@/lib/herd/death';
import { leftSince } from '@/lib/herd/tags/leftSince';
import { isRightDay } from '@/lib/herd/tags/rightDay';
import { fullName } from '@/lib/herd/tags/untagged';
import { mayLeave } from '@/lib/store/herd/mayLeave';
import { AnimalPicker } from '@/ui/herd/AnimalPicker';
import { CountedSheep } from '@/ui/herd/CountedSheep';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { Steps, type WizardStep } from '@/ui/kit/Steps';
import { Summary } from '@/ui/kit/Summary';
import { Body } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** Animals that died on the farm. */
export default function Death() {
  const { answers, answer, picked, typed } = useAnswers(() => newDeath(todayHere()));
  const herd = useRecords(mayLeave);
  const here = herd.data ?? [];
  const { collector: kept, registering, countsSheep = false } = useRecords(readDeathForm).data ?? {};
  const pack = usePack();
  const { dead, date, name = kept?.name ?? '', phone = kept?.phone ?? '' } = answers;
  const several = dead.length > 1;
  const onlyCounted = countsSheep && !herd.coming && herd.data?.length === 0;

  const areSure = async () => {
    const left = await leftSince(dead);
    if (left.length) {
      answer({ dead: dead.filter((animal) => !left.includes(animal)) });
      return false;
    }
    if (!(await isRightDay(dead, date))) return false;
    if (!several) return true;
    const message = 'Each comes off the register and gets its own 7 days to report.';
    return isSure(`${dead.length} deaths?`, message, `Record ${dead.length}`, 'Go back');
  };

  const offerToRing = async () => {
    const number = tidyPhone(phone);
    const call =
      number.length >= 6 &&
      (await choose(
        `Ring ${name.trim() || 'the collector'}?`,
        `${several ? 'They need' : 'It needs'} collecting within 7 days. ${phone.trim()}`,
        [{ label: 'Not now', style: 'cancel' }, 'Ring now'],
      ));
    if (call === 'Ring now') await openLink(`tel:${number}`).catch(() => {});
    router.back();
  };

  const steps: WizardStep[] = [
    {
      key: 'which',
      title: 'Which animal?',
      hint: onlyCounted
        ? null
        : `Read its tag with your wand, ${pack.features.passports ? 'photograph the passport, ' : ''}or search.`,
      ready: dead.length > 0,
      missing: 'Pick which animal.',
      body: (next) => (
        <View style={styles.which}>
          {!onlyCounted && (
            <AnimalPicker
              records={herd}
              animals={here}
              chosen={new Set(dead.map(({ id }) => id))}
              onChange={(ids) => answer({ dead: here.filter(({ id }) => ids.has(id)) })}
              bulk={false}
              action={next}
            />
          )}
          {countsSheep && !dead.length && <CountedSheep />}
        </View>
      ),
    },
    {
      key: 'when',
      title: 'When did it die?',
      ...untilDay(date),
      body: <DateField past label="Date" {...picked('date')} />,
    },
    {
      key: 'check',
      title: 'Check and save',
      ready: dead.length > 0,
      missing: 'Pick which animal.',
      body: (
        <>
          <Summary
            rows={[
              [several ? 'Animals' : 'Animal', dead.map(fullName).join(', ')],
              ['Date', date],
            ]}
          />
          {leavePassports(answers, registering) && (
            <Body style={styles.passport}>{isWithBcms(pack) ? TO_BCMS : TO_ITS_ADDRESS}</Body>
          )}
          <Body style={styles.collection}>
            Collector within 7 days; over 48 months, within 24 hours for BSE sampling.
          </Body>
          <Field
            label="Fallen stock collector"
            placeholder="Who takes your dead stock"
            {...typed('name')}
            value={name}
          />
          <Field
            label="Their phone number"
            placeholder="07700 900123"
            keyboardType="phone-pad"
            {...typed('phone')}
            value={phone}
          />
          <Body>Kept for next time. After you save, one tap rings them.</Body>
        </>
      ),
    },
  ];
  return (
    <Steps
      steps={steps}
      confirm={areSure}
      onSave={() => saveDeaths(answers)}
      onSaved={offerToRing}
      saveTitle={several ? `Save — ${dead.length} deaths` : undefined}
    />
  );
}

const TO_BCMS = 'The passport still goes back to BCMS by you — BCMS, Curwen Road, Workington, CA14 2DD.';
const TO_ITS_ADDRESS = 'The passport still goes back by post, by you — to the address printed on it.';

const styles = StyleSheet.create({
  which: { gap: 14 },
  passport: { marginTop: 14, fontWeight: '700', color: colors.twine },
  collection: { marginVertical: 14 },
});
