import '@expo/metro-runtime';

/** An installed app has all that its first screen needs on the phone. */
export function startApp(_texts: Promise<void> | null): void {
  require('expo-router/entry');
}
