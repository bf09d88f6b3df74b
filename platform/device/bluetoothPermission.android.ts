import { type Permission, PermissionsAndroid, Platform } from 'react-native';

function wantedPermissions(): Permission[] {
  // Older phones don't ask: pairing a printer in their settings was enough.
  if (Number(Platform.Version) < 31) return [];
  const { BLUETOOTH_SCAN, BLUETOOTH_CONNECT } = PermissionsAndroid.PERMISSIONS;
  return [BLUETOOTH_SCAN, BLUETOOTH_CONNECT].filter(Boolean) as Permission[];
}

export async function askForBluetooth(): Promise<boolean> {
  const wanted = wantedPermissions();
  const answers = await PermissionsAndroid.requestMultiple(wanted);
  return wanted.every((permission) => answers[permission] === PermissionsAndroid.RESULTS.GRANTED);
}

/** Answers whether the app may use Bluetooth, without asking anybody. */
export async function mayUseBluetooth(): Promise<boolean> {
  const answers = await Promise.all(wantedPermissions().map((wanted) => PermissionsAndroid.check(wanted)));
  return answers.every(Boolean);
}
