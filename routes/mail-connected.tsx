import { router, useFocusEffect } from 'expo-router';

/** Where a mailbox's sign-in page leads back to: an Android phone opens it over the screen that the farmer came from. */
export default function MailConnected() {
  useFocusEffect(toBills);
  return null;
}

const toBills = () => router.dismissTo('/bills-email');
