const KINDS: Record<string, { mimeType: string; uti: string }> = {
  csv: { mimeType: 'text/csv', uti: 'public.comma-separated-values-text' },
  json: { mimeType: 'application/json', uti: 'public.json' },
  pdf: { mimeType: 'application/pdf', uti: 'com.adobe.pdf' },
  jpg: { mimeType: 'image/jpeg', uti: 'public.jpeg' },
  png: { mimeType: 'image/png', uti: 'public.png' },
};

/** What other apps call the kind of a file, by the end of its name. */
export const fileKind = (address: string) =>
  KINDS[address.slice(address.lastIndexOf('.') + 1).toLowerCase()] ?? {
    mimeType: 'application/octet-stream',
    uti: 'public.data',
  };
