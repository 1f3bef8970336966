import { router, useFocusEffect, useNavigation } from 'expo-router';
import { useCallback } from 'react';

/** Where HMRC's sign-in page leads back to: an Android phone opens it over the screen that the farmer came from. */
export default function HmrcConnected() {
  const navigation = useNavigation();
  const leave = useCallback(() => {
    const from = navigation.getState()?.routes.at(-2)?.name;
    if (from !== 'income-tax') router.dismissTo('/vat');
    else router.dismissTo('/income-tax');
  }, [navigation]);
  useFocusEffect(leave);
  return null;
}
