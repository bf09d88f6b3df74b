import {
  Accuracy,
  getCurrentPositionAsync,
  requestForegroundPermissionsAsync,
  reverseGeocodeAsync,
} from 'expo-location';
import type { PlaceAddress, Position } from './location.types';

export type { PlaceAddress, Position } from './location.types';

export async function requestPermission(): Promise<'granted' | 'denied' | 'not_available'> {
  return (await requestForegroundPermissionsAsync()).granted ? 'granted' : 'denied';
}

/** The longest wait for a position, with the time to switch the location on, for which the system asks. */
const patienceMs = 40_000;

/** Fails where permission was refused or the device finds no position. */
export async function currentPosition(): Promise<Position | 'not_available'> {
  // Indoors some phones go on looking for as long as they are let.
  const givingUp = new Promise<never>((_, reject) => {
    setTimeout(() => reject(new Error('This device could not find its position.')), patienceMs);
  });
  const { coords } = await Promise.race([getCurrentPositionAsync({ accuracy: Accuracy.High }), givingUp]);
  return { latitude: coords.latitude, longitude: coords.longitude, accuracy: coords.accuracy };
}

/** Null when nothing is known of the place. */
export async function reverseGeocode(place: {
  latitude: number;
  longitude: number;
}): Promise<PlaceAddress | null | 'not_available'> {
  return (await reverseGeocodeAsync(place))[0] ?? null;
}
