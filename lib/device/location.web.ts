/** A browser asks the farmer by itself when it is to say where it is. */
export async function mayLocate() {
  const permission = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => null);
  return permission?.state !== 'denied';
}

/** Any position that the browser still knows will do. */
export const whereAmI = () =>
  new Promise<[number, number] | null>((tell) =>
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => tell([coords.longitude, coords.latitude]),
      () => tell(null),
      { maximumAge: Infinity, timeout: 30_000 },
    ),
  );
