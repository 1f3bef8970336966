import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import { claim } from '@/lib/account/referrals/claim';
import { tell } from '@/lib/device/dialogs';
import { keptFor } from '@/lib/link/farm/closedFarm';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { cachedReferrals, getPendingReferral, getReferrals, setPendingReferral } from '@/lib/link/farm/referrals';
import { getBusinessDetails } from '@/lib/store/money/business';
import { useAsked } from '@/ui/useAsked';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';

/** The service host's word is kept among the settings, so what it tells shows here by itself. */
const readReferrals = async () => ({
  farm: await keptFor(),
  status: await cachedReferrals(),
  pending: await getPendingReferral(),
});

const nothing = async () => null;

/** How the farm stands with those that it brought here. `code` is another farm's, from its link. */
export function useReferrals(code: string) {
  const known = useRecords(readReferrals);
  const farm = known.data?.farm;
  const { answer, failed } = useAsked(useMemo(() => (farm ? () => getReferrals() : nothing), [farm]));
  const adding = useMaking<'code'>("That code didn't work");
  const backingUp = useMaking<'backup'>("Couldn't back up just now");

  const add = (typed: string, thanks: string) =>
    adding.make('code', async () => {
      await claim(typed);
      await tell('Done', thanks);
    });

  const isTried = useRef(false);
  const takeLink = useEffectEvent(() => {
    if (!code || isTried.current || !answer?.canClaim || answer.code === code) return;
    isTried.current = true;
    void add(code, 'Whoever sent you the link is now down as the farm that told you.');
  });
  useEffect(() => takeLink(), [answer]);

  useEffect(() => {
    if (code && farm === null) setPendingReferral(code).catch(() => {}); // it's only said to be kept once it is
  }, [code, farm]);

  return {
    known,
    isOffline: failed,
    busy: !!(adding.busy || backingUp.busy),
    backUp: () =>
      backingUp.make('backup', async () => {
        const { tradingName } = await getBusinessDetails();
        await createFarmBackup(tradingName.trim() || 'Tavrel farm');
      }),
    addCode: (typed: string) => add(typed, 'Thanks — whoever told you about Tavrel will be looked after.'),
  };
}
