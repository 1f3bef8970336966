/** A browser may refuse, and has no clipboard at all for a page that came over plain http; its own words say nothing to a farmer. */
export async function copyText(text: string) {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    throw new Error('This browser didn’t let Tavrel copy it.');
  }
}
