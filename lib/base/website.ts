/** The name of our own website, where anyone can read about the app. */
export const WEBSITE = process.env.EXPO_PUBLIC_WEBSITE ?? 'tavrel.example';
