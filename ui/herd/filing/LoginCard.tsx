import { StyleSheet } from 'react-native';
import { isSure } from '@/lib/device/dialogs';
import { forgetCtwsLogin, type ctwsStatus } from '@/lib/herd/filing/ctws';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Loaded } from '@/ui/kit/Loaded';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { takeOut } from '@/ui/trySave';
import type { Records } from '@/ui/useRecords';

type Status = Awaited<ReturnType<typeof ctwsStatus>>;

/** How the farm's BCMS login stands; nothing where there is none. */
export const LoginCard = ({ status }: { status: Records<Status> }) => (
  <Loaded records={status}>
    {(login) =>
      typeof login?.saved !== 'boolean' ? (
        <Card style={styles.card}>
          <Heading>{login?.error ?? "No signal — can't check what's saved just now."}</Heading>
        </Card>
      ) : (
        login.saved && (
          <Card style={styles.card}>
            <Heading>{`Saved · ${login.user} · ${login.cph}`}</Heading>
            <Body style={login.works && styles.works}>{howItWorks(login)}</Body>
            <LinkLine title="Remove it" onPress={() => remove(status.reload)} />
          </Card>
        )
      )
    }
  </Loaded>
);

function howItWorks({ works, checkedAt, live, note }: NonNullable<Status>) {
  if (works) return `Working — last answered ${checkedAt?.slice(0, 10)}.`;
  if (live) return note || 'Not checked with BCMS yet.';
  return "Waiting on Tavrel's own BCMS link to be switched on. Nothing for you to do.";
}

async function remove(reload: () => Promise<unknown>) {
  const message = 'Tavrel goes back to the morning herd list only.';
  if (!(await isSure('Remove the BCMS login?', message, 'Remove', 'Cancel'))) return;
  await takeOut(async () => {
    await forgetCtwsLogin();
    await reload();
  });
}

const styles = StyleSheet.create({
  card: { marginBottom: 20, gap: 4 },
  works: { color: colors.pasture },
});
