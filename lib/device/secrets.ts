import { AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY, deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';

// A notification's button works while the phone is locked, so what it needs must be readable then.
const options = { keychainAccessible: AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY };

/** A secret from the phone's keychain, or null. Names hold letters, digits, dots, dashes and underscores. */
export const getSecret = (name: string) => getItemAsync(name, options);
export const setSecret = (name: string, value: string) => setItemAsync(name, value, options);
export const removeSecret = (name: string) => deleteItemAsync(name, options);
