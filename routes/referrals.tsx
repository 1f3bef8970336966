import { useLocalSearchParams } from 'expo-router';
import { StyleSheet } from 'react-native';
import { WEBSITE } from '@/lib/base/website';
import { openLink } from '@/lib/device/links';
import { ClaimCard } from '@/ui/account/referrals/ClaimCard';
import { Earnings } from '@/ui/account/referrals/Earnings';
import { Farms } from '@/ui/account/referrals/Farms';
import { LinkCard } from '@/ui/account/referrals/LinkCard';
import { NotBackedUp } from '@/ui/account/referrals/NotBackedUp';
import { Standing } from '@/ui/account/referrals/Standing';
import { useReferrals } from '@/ui/account/referrals/useReferrals';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Loaded, Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body } from '@/ui/kit/text';

/** The farm's link for other farms, and what it earns by them. */
export default function Referrals() {
  const params = useLocalSearchParams<{ code?: string | string[] }>();
  const code = typeof params.code === 'string' ? params.code.trim().toUpperCase() : '';
  const { known, isOffline, busy, backUp, addCode } = useReferrals(code);
  return (
    <Screen style={styles.page}>
      <Loaded records={known}>
        {({ farm, status, pending }) =>
          !farm ? (
            <NotBackedUp pending={pending} busy={busy} onBackUp={backUp} />
          ) : status ? (
            <>
              {isOffline && <Body>No signal — these are the figures from last time.</Body>}
              <Standing status={status} />
              <LinkCard status={status} />
              <Earnings status={status} />
              <Farms farms={status.farms} />
              <LinkLine
                title="How referrals work, and the terms ›"
                onPress={() => openLink(`https://${WEBSITE}/referrals/`)}
              />
              {status.referredBy ? (
                <Body>You came to Tavrel through {status.referredBy.name || 'a friend'}.</Body>
              ) : (
                status.canClaim && <ClaimCard code={code} busy={busy} onAdd={addCode} />
              )}
            </>
          ) : isOffline ? (
            <Body>No signal. Your link will show here once there is.</Body>
          ) : (
            <Missing failed={false} reload={known.reload} />
          )
        }
      </Loaded>
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 14 } });
