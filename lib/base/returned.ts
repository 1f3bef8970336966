/** A parameter of the address that a sign-in came back to; empty where it has none, or none that reads. */
export function returned(address: string, name: string) {
  const [, text = ''] = new RegExp(`[?&]${name}=([^&#]*)`).exec(address) ?? [];
  try {
    return decodeURIComponent(text.replaceAll('+', ' '));
  } catch {
    return '';
  }
}
