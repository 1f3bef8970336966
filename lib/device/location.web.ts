/** A browser asks for leave by itself when a page wants to know. Any position that it still knows will do. */
const locate = () =>
  new Promise<GeolocationPosition>((found, failed) =>
    navigator.geolocation.getCurrentPosition(found, failed, { maximumAge: Infinity, timeout: 30_000 }),
  );

export async function mayLocate() {
  const permission = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => null);
  if (permission?.state === 'prompt') await locate().catch(() => {});
  return permission?.state === 'granted';
}

export async function whereAmI(): Promise<[number, number] | null> {
  const found = await locate().catch(() => null);
  return found && [found.coords.longitude, found.coords.latitude];
}
