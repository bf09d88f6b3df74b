/*
 * Has the device recognise its user, and prompts nobody where the hardware is missing or nothing
 * is enrolled: authenticate then answers false straight away.
 */
import { authenticateAsync, hasHardwareAsync, isEnrolledAsync } from 'expo-local-authentication';

export async function isAvailable(): Promise<boolean> {
  return (await hasHardwareAsync()) && (await isEnrolledAsync());
}

/** True only when the device has recognised its user. */
export async function authenticate(reason: string, cancelLabel?: string): Promise<boolean> {
  if (!(await isAvailable())) return false;
  return (await authenticateAsync({ promptMessage: reason, cancelLabel })).success;
}
