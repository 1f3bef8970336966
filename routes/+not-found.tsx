import { Redirect } from 'expo-router';

/** An address that leads nowhere, from an old link or notice, leads home. */
export default function NotFound() {
  return <Redirect href="/" />;
}
