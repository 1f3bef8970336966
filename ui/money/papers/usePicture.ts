import { useEffect, useState } from 'react';
import { pictureAt } from '@/lib/device/files';

/** Where a kept photo can be drawn from: undefined until that is known, and null where there is none. */
export function usePicture(address: string) {
  const [found, setFound] = useState<{ address: string; uri: string | null }>();
  useEffect(() => {
    let left = false;
    const show = (uri: string | null) => left || setFound({ address, uri });
    pictureAt(address).then(show, () => show(null));
    return () => void (left = true);
  }, [address]);
  return found?.address === address ? found.uri : undefined;
}
