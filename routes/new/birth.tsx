import { router } from 'expo-router';
import { useEffect, useRef } from 'react';
import { isDay, todayHere } from '@/lib/base/days';
import { readCount } from '@/lib/base/readNumber';
import { choose } from '@/lib/device/dialogs';
import { calfFrom, newBirth, readForBirth } from '@/lib/herd/breeding/birth';
import { saveCalf } from '@/lib/herd/breeding/birthTags';
import { BREEDS } from '@/lib/herd/breeds';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { sireBreedFor } from '@/lib/store/herd/breeding';
import { lambsBorn } from '@/lib/store/herd/flock';
import { birthSteps } from '@/ui/herd/breeding/birthSteps';
import { useScanned } from '@/ui/herd/tags/useScanned';
import { Steps } from '@/ui/kit/Steps';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** The birth of a calf, or of lambs into the flock. */
export default function Birth() {
  const form = useAnswers(() => newBirth(todayHere()));
  const { data: register } = useRecords(readForBirth);
  const region = usePack();
  const { answers, answer } = form;
  const { species, sire, dob, lambs, lambBreed } = answers;
  const birth = calfFrom(answers, register?.mothers ?? []);
  const { damTag } = birth;
  useScanned('calf', (calfTag) => answer({ calfTag }));
  useScanned('dam', (damTag) => answer({ damTag }));

  // Her last service may say what the sire was. The farmer can take it off again, and it goes by itself where another cow
  // is meant: the first numbers typed of a tag may fit one that the whole tag doesn't.
  const proposal = useRef({ damTag: '', sire: '' });
  useEffect(() => {
    const { damTag: proposedFor, sire: proposed } = proposal.current;
    const isChosen = !!sire && sire !== proposed;
    if (species !== 'cattle' || !isDay(dob) || isChosen || (proposed && proposedFor === damTag)) return;
    let latest = true;
    void sireBreedFor(damTag, dob)
      .catch(() => null)
      .then((found) => {
        if (!latest) return;
        proposal.current = { damTag, sire: found && BREEDS[found] ? found : '' };
        answer({ sire: proposal.current.sire });
      });
    return () => void (latest = false);
  }, [species, sire, damTag, dob, answer]);

  const offerMore = async ({ id, tag }: AnimalRecord) => {
    const more = await choose(
      'Saved',
      'Record more about the calf? Birth weight, how the calving went, whether it sucked.',
      [{ label: 'Not now', style: 'cancel' }, 'Yes'],
    );
    if (more === 'Yes') router.replace({ pathname: '/calf-details', params: { id, dob, tag } });
    else router.back();
  };

  return (
    <Steps
      steps={birthSteps({ ...form, birth, region, ...register })}
      onSave={async () => (species === 'cattle' ? saveCalf(birth) : lambsBorn(readCount(lambs), dob, lambBreed))}
      onSaved={(calf) => (calf ? offerMore(calf) : router.back())}
    />
  );
}
