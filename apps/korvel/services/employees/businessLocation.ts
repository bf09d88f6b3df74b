import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { currentPosition, requestPermission, reverseGeocode } from '@/platform/device/location';

export interface DetectedBusinessLocation {
  /** The coordinates themselves where nothing knows an address for them. */
  address: string;
  latitude: number;
  longitude: number;
  source: 'android_system' | 'coordinates';
}

const REFUSED =
  'Location permission was not allowed. Enter the address manually or enable location access in Settings.';

/** Finds where this device is now, as the address of the business that is being set up here. */
export async function detectBusinessLocation(): Promise<DetectedBusinessLocation> {
  if ((await requestPermission()) !== 'granted') throw new UserActionError(REFUSED);
  const position = await currentPosition();
  if (position === 'not_available') throw new UserActionError(REFUSED);
  const { latitude, longitude } = position;
  const found = await reverseGeocode({ latitude, longitude }).catch(() => null);
  const place = found === 'not_available' ? null : found;
  const street = [place?.streetNumber, place?.street].filter(Boolean).join(' ');
  const parts = [
    street,
    place?.district,
    place?.city,
    place?.subregion,
    place?.region,
    place?.postalCode,
    place?.country,
  ];
  const address = [...new Set(parts.filter(Boolean))].join(', ');
  if (address) return { address, latitude, longitude, source: 'android_system' };
  const coordinates = `${latitude.toFixed(6)}, ${longitude.toFixed(6)}`;
  return { address: coordinates, latitude, longitude, source: 'coordinates' };
}
