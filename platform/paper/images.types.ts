export interface PickedImage {
  uri: string;
  width: number;
  height: number;
  mimeType?: string;
  /** The file's name on the device. */
  fileName?: string;
}

export interface ImagePickOptions {
  source?: 'library' | 'camera';
  /** Lets the user cut the picture to these proportions (width to height). */
  crop?: readonly [width: number, height: number];
}

/** "denied": the user, or the device's settings, refused access to the camera or the pictures. */
export type ImagePickResult =
  | { status: 'picked'; image: PickedImage }
  | { status: 'cancelled' }
  | { status: 'denied' }
  | { status: 'not_available' };

export interface ImageTransform {
  /** One side alone keeps the proportions. */
  resize?: { width?: number; height?: number };
  format: 'jpeg' | 'png';
  /** From 0 to 1; means nothing for PNG. */
  quality?: number;
  /** Answers a small picture as its own address: it can go where the record goes, to another device too. */
  embed?: boolean;
}
