/**
 * How the barcode screens hand what they read to the form that opened them. The form names a field, and takes what was
 * read for it when it comes back into view.
 */

export type Scans = {
  tags: string[];
  /** Texts that held no tag. */
  unread: string[];
};

/** Keeps one thing for one field; the next thing takes its place, whichever field that is for. */
function slot<Read>() {
  let held: { field: string; read: Read } | null = null;
  return {
    put: (field: string, read: Read) => void (held = { field, read }),
    take(field: string): Read | null {
      if (held?.field !== field) return null;
      const { read } = held;
      held = null;
      return read;
    },
  };
}

const single = slot<string>();
const list = slot<Scans>();

export const putScan = (field: string, text: string) => single.put(field, text);
export const takeScan = (field: string) => single.take(field);
export const putScans = (field: string, tags: string[], unread: string[] = []) => list.put(field, { tags, unread });
export const takeScans = (field: string) => list.take(field);
