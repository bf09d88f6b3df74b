import type { PlaceAddress, Position } from './location.types';

export type { PlaceAddress, Position } from './location.types';

const patienceMs = 20_000;
/** The position that came with the permission serves whoever asks for it next. */
const freshMs = 30_000;

function ask(): Promise<GeolocationPosition> {
  return new Promise((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(resolve, reject, {
      enableHighAccuracy: true,
      timeout: patienceMs,
      maximumAge: freshMs,
    }),
  );
}

/** A browser asks its user only when a position is wanted. What they have said before takes no position, which may be long in coming. */
export async function requestPermission(): Promise<'granted' | 'denied' | 'not_available'> {
  if (!('geolocation' in navigator)) return 'not_available';
  const known = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => undefined);
  if (known && known.state !== 'prompt') return known.state;
  const refused = await ask().then(
    () => false,
    (error: GeolocationPositionError) => error.code === error.PERMISSION_DENIED,
  );
  return refused ? 'denied' : 'granted';
}

/** Fails where permission was refused or the device finds no position. */
export async function currentPosition(): Promise<Position | 'not_available'> {
  if (!('geolocation' in navigator)) return 'not_available';
  const { coords } = await ask().catch((error: GeolocationPositionError) => {
    throw new Error(error.message || 'This device could not find its position.');
  });
  return { latitude: coords.latitude, longitude: coords.longitude, accuracy: coords.accuracy };
}

/** Browsers know no addresses. */
export async function reverseGeocode(_place: {
  latitude: number;
  longitude: number;
}): Promise<PlaceAddress | null | 'not_available'> {
  return 'not_available';
}
