import { webPage } from '@/platform/page/webPage';

/**
 * Whether this device finds codes in its camera's picture. Where a browser cannot, a reader would have to come from the
 * internet: a scanner that types, or the keyboard, does it there.
 */
export const readsCodes = (): boolean => !webPage || 'BarcodeDetector' in globalThis;
