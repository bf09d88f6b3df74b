import { Linking, Platform } from 'react-native';

/** Addresses that a browser would run as a program in the app's own name. */
const runnable = /^\s*(javascript|data|vbscript):/i;

/** False when nothing on this device opens the address. */
export async function openLink(url: string): Promise<boolean> {
  if (runnable.test(url)) return false;
  try {
    await Linking.openURL(url);
    return true;
  } catch {
    return false;
  }
}

export async function canOpen(url: string): Promise<boolean> {
  return !runnable.test(url) && Linking.canOpenURL(url).catch(() => false);
}

/** Where the person can allow what they have refused this app. A browser has no such page. */
export const openDeviceSettings: (() => void) | undefined =
  Platform.OS === 'web' ? undefined : () => void Linking.openSettings().catch(() => undefined);
