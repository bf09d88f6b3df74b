export type ScreenOrientation = 'portrait' | 'landscape';

export interface OrientationControl {
  /** "default" lets the device turn freely. */
  lock(orientation: ScreenOrientation | 'default'): Promise<void>;
  current(): Promise<ScreenOrientation>;
  subscribe(listener: (orientation: ScreenOrientation) => void): () => void;
}
