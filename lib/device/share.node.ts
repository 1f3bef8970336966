/** For tests: what was shared, whether the farmer goes through with it, and whether the phone shares files at all. */
export const shared: { address?: string; message?: string; title?: string }[] = [];
export const sheet = { taken: true, files: true };

export async function shareFile(address: string, title?: string) {
  if (sheet.files) shared.push({ address, title });
  return sheet.files;
}

export async function shareText(message: string, title?: string) {
  shared.push({ message, title });
  return sheet.taken;
}
