import { router, useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { isDay, todayIso } from '@/lib/base/days';
import { choose } from '@/lib/device/dialogs';
import { calfFrom, lambCount, newBirth, readMothers, type BirthAnswers } from '@/lib/herd/birth';
import { BREEDS } from '@/lib/herd/breeds';
import { takeScan } from '@/lib/herd/scanned';
import { tagInCode } from '@/lib/herd/tagBox';
import { recordBirth } from '@/lib/store/herd/animals';
import { sireBreedFor } from '@/lib/store/herd/breeding';
import { lambsBorn } from '@/lib/store/herd/flock';
import { birthSteps } from '@/ui/herd/birthSteps';
import { Steps } from '@/ui/kit/Steps';
import { useSave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

export default function Birth() {
  const [answers, setAnswers] = useState(() => newBirth(todayIso()));
  const { saving, save } = useSave();
  const { data: mothers } = useRecords(readMothers);
  const { species, damTag, sire, dob } = answers;
  const answer = (more: Partial<BirthAnswers>) => setAnswers((was) => ({ ...was, ...more }));

  useFocusEffect(
    useCallback(() => {
      const scanned = { calfTag: takeScan('calf'), damTag: takeScan('dam') };
      if (scanned.calfTag) answer({ calfTag: tagInCode(scanned.calfTag) });
      if (scanned.damTag) answer({ damTag: tagInCode(scanned.damTag) });
    }, []),
  );

  // Her last service may say what the sire was.
  useEffect(() => {
    if (species !== 'cattle' || sire || !damTag.trim() || !isDay(dob)) return;
    let latest = true;
    void sireBreedFor(damTag, dob)
      .catch(() => null)
      .then((found) => latest && found && BREEDS[found] && answer({ sire: found }));
    return () => void (latest = false);
  }, [species, sire, damTag, dob]);

  const birth = calfFrom(answers, mothers ?? []);
  const saveCalf = async () => {
    const saved = await save(() => recordBirth(birth));
    if (!saved) return;
    const { id, tag } = saved.result;
    const more = await choose(
      'Saved',
      'Record more about the calf? Birth weight, how the calving went, whether it sucked.',
      [{ label: 'Not now', style: 'cancel' }, 'Yes'],
    );
    if (more === 'Yes') router.replace({ pathname: '/calf-details', params: { id, dob, tag } });
    else router.back();
  };
  const saveLambs = async () => {
    if (await save(() => lambsBorn(lambCount(answers.lambs), dob, answers.lambBreed))) router.back();
  };

  return (
    <Steps
      steps={birthSteps({ answers, answer, birth, mothers })}
      onSave={species === 'cattle' ? saveCalf : saveLambs}
      saveTitle="Save — done"
      saving={saving}
    />
  );
}
