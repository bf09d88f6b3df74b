import type { PlaceAddress, Position } from '@/platform/device/location.types';
import { onReset } from './reset';

export type { PlaceAddress, Position } from '@/platform/device/location.types';

interface Surroundings {
  permission: 'granted' | 'denied' | 'not_available';
  position: Position | 'not_available';
  address: PlaceAddress | null | 'not_available' | Error;
}

const nowhere: Surroundings = { permission: 'denied', position: 'not_available', address: null };
let here = nowhere;

onReset(() => {
  here = nowhere;
});

export const requestPermission = async (): Promise<Surroundings['permission']> => here.permission;

export const currentPosition = async (): Promise<Surroundings['position']> => here.position;

export async function reverseGeocode(_place: {
  latitude: number;
  longitude: number;
}): Promise<PlaceAddress | null | 'not_available'> {
  if (here.address instanceof Error) throw here.address;
  return here.address;
}

export const testLocation = {
  set(next: Partial<Surroundings>): void {
    here = { ...here, ...next };
  },
};
