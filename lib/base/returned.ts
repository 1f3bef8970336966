/** A parameter of the address that a sign-in came back to; empty where it has none. One that can't be decoded is an error. */
export function returned(address: string, name: string) {
  const [, text = ''] = new RegExp(`[?&]${name}=([^&#]*)`).exec(address) ?? [];
  return decodeURIComponent(text.replaceAll('+', ' '));
}
