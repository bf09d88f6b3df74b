import { type Permission, PermissionsAndroid, Platform } from 'react-native';

/** Older phones don't ask: pairing a printer in their settings was enough. */
export async function askForBluetooth(): Promise<boolean> {
  if (Number(Platform.Version) < 31) return true;
  const { BLUETOOTH_SCAN, BLUETOOTH_CONNECT } = PermissionsAndroid.PERMISSIONS;
  const wanted = [BLUETOOTH_SCAN, BLUETOOTH_CONNECT].filter(Boolean) as Permission[];
  const answers = await PermissionsAndroid.requestMultiple(wanted);
  return wanted.every((permission) => answers[permission] === PermissionsAndroid.RESULTS.GRANTED);
}
