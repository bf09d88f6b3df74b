import { authenticate, isAvailable } from '@/platform/device/biometrics';
import { keyValueStore } from '@/platform/storage/keyValueStore';

const ENABLED_KEY = 'korvel.biometricUnlock.enabled.v1';

export const UNLOCK = 'Unlock Zandoro';

/**
 * Answers whether the device can tell people by a finger or a face; false also where nobody has enrolled one.
 */
export async function isBiometricHardwareAvailable(): Promise<boolean> {
  return isAvailable().catch(() => false);
}

export async function getBiometricUnlockEnabled(): Promise<boolean> {
  return (await keyValueStore.getItem(ENABLED_KEY).catch(() => null)) === 'true';
}

export async function setBiometricUnlockEnabled(enabled: boolean): Promise<void> {
  await keyValueStore.setItem(ENABLED_KEY, String(enabled)).catch(() => undefined);
}

/** Whether the saved session may open: to everybody, unless its user has asked for a lock. */
export async function unlockSavedSession(): Promise<boolean> {
  const isLocked = (await getBiometricUnlockEnabled()) && (await isBiometricHardwareAvailable());
  return !isLocked || promptBiometricUnlock(UNLOCK);
}

/** The device's own PIN or pattern counts as well. */
export async function promptBiometricUnlock(promptMessage = 'Unlock Korvel'): Promise<boolean> {
  return authenticate(promptMessage, 'Use password').catch(() => false);
}
