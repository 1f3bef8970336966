import { Redirect } from 'expo-router';

/** A staff phone shows "My hours" at every address, this one included; any other has nothing here. */
export default function Worker() {
  return <Redirect href="/" />;
}
