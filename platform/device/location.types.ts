/**
 * Shapes shared by the phone's and the browser's location code: a measured point, and an address
 * whose parts may each be null.
 */
export interface Position {
  latitude: number;
  longitude: number;
  /** Metres. */
  accuracy: number | null;
}

export interface PlaceAddress {
  streetNumber: string | null;
  street: string | null;
  district: string | null;
  city: string | null;
  subregion: string | null;
  region: string | null;
  postalCode: string | null;
  country: string | null;
}
