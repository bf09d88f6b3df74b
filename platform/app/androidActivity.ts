import { startActivityAsync } from 'expo-intent-launcher';
import { Platform } from 'react-native';

/** Whether an app may replace itself with a package that it has downloaded. */
export const installsPackages = Platform.OS === 'android';

export interface AndroidActivity {
  data?: string;
  type?: string;
  flags?: number;
  extra?: Record<string, unknown>;
}

/** Opens a screen of Android or of another app, by its action name. Other systems answer "not_available". */
export async function startAndroidActivity(
  action: string,
  options: AndroidActivity = {},
): Promise<'started' | 'not_available'> {
  if (Platform.OS !== 'android') return 'not_available';
  await startActivityAsync(action, options);
  return 'started';
}
