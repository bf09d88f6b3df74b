import '@/platform/values/webCrypto';
import 'expo-router/entry';

/** Only a browser has to wait: an installed app has all texts on the phone, and has started with the import above. */
export function startApp(_texts: Promise<void> | null): void {}
