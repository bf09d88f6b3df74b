import { getStringAsync, setStringAsync } from 'expo-clipboard';

/** False when the device or the browser refused. */
export function copyText(text: string): Promise<boolean> {
  return setStringAsync(text).catch(() => false);
}

/** Null when the device or the browser refused. */
export function readText(): Promise<string | null> {
  return getStringAsync().catch(() => null);
}
