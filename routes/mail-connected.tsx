import { Redirect } from 'expo-router';

/** Where a mailbox's sign-in page leads back to. */
export default function MailConnected() {
  return <Redirect href="/bills-email" />;
}
