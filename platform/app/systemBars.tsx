import { NavigationBar } from 'expo-navigation-bar';
import { StatusBar } from 'expo-status-bar';
import { Platform } from 'react-native';

/** "dark" draws dark letters, for a light screen. */
export function SystemStatusBar({ style }: { style: 'auto' | 'dark' | 'light' }) {
  return <StatusBar style={style} />;
}

/** Android's bar of buttons comes back with a swipe; other systems have none to hide. */
export function hideNavigationBar(): void {
  if (Platform.OS === 'android') NavigationBar.setHidden(true);
}
