import { Redirect } from 'expo-router';

/** A sign-in's way back into the app. */
export default function HmrcConnected() {
  return <Redirect href="/vat" />;
}
