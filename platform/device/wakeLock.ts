import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

const tag = 'korvel';

/** Keeps the screen on until it is let go. */
export function keepScreenOn(): () => void {
  const held = activateKeepAwakeAsync(tag).catch(() => undefined);
  return () => void held.then(() => deactivateKeepAwake(tag)).catch(() => undefined);
}
