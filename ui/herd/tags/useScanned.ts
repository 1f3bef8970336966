import { useFocusEffect } from 'expo-router';
import { useCallback } from 'react';
import { takeScan, takeScans, type Scans } from '@/lib/herd/tags/scanned';
import { tagInCode } from '@/lib/herd/tags/tagBox';

/** Gives a form the tag that `/scan?field=…` read for that field, once the form is back in view. */
export function useScanned(field: string, onTag: (tag: string) => void) {
  useFocusEffect(
    useCallback(() => {
      const text = takeScan(field);
      if (text) onTag(tagInCode(text));
    }, [field, onTag]),
  );
}

/** The same for the tags of `/scan-many?field=…`. */
export function useManyScanned(field: string, onScans: (scans: Scans) => void) {
  useFocusEffect(
    useCallback(() => {
      const scans = takeScans(field);
      if (scans) onScans(scans);
    }, [field, onScans]),
  );
}
