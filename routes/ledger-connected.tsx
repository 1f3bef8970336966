import { router, useFocusEffect } from 'expo-router';

/** Where a ledger's sign-in page leads back to: an Android phone opens it over the screen that the farmer came from. */
export default function LedgerConnected() {
  useFocusEffect(toLedgers);
  return null;
}

const toLedgers = () => router.dismissTo('/ledgers');
