import { Redirect } from 'expo-router';

/** A sign-in's way back into the app. */
export default function MailConnected() {
  return <Redirect href="/bills-email" />;
}
