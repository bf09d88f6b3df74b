import { hideAsync, preventAutoHideAsync } from 'expo-splash-screen';

/** Keeps the start picture until `hideSplash`. */
export function keepSplash(): void {
  preventAutoHideAsync().catch(() => undefined);
}

export function hideSplash(): void {
  hideAsync().catch(() => undefined);
}
