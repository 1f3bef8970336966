/** For tests: what was shared, and whether the farmer goes through with it. */
export const shared: { address?: string; message?: string; title?: string }[] = [];
export const sheet = { taken: true };

export async function shareFile(address: string, title?: string) {
  shared.push({ address, title });
  return true;
}

export async function shareText(message: string, title?: string) {
  shared.push({ message, title });
  return sheet.taken;
}
