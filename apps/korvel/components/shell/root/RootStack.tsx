import { DefaultTheme, Stack, ThemeProvider } from 'expo-router';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { KeyboardRoom } from '@/platform/app/KeyboardRoom';
import { SystemStatusBar } from '@/platform/app/systemBars';
import { DialogHost } from '@/ui/DialogHost';
import { AndroidNavigationBarController } from './AndroidNavigationBarController';
import { LowEndDeviceRuntime } from './LowEndDeviceRuntime';
import { OrientationTransitionOverlay } from './OrientationTransitionOverlay';

/** The routes of the first level in their order; a route file that is missing here takes the same options. */
const routes = [
  'index',
  'zandoro',
  'korvel',
  '(tabs)',
  'auth/login',
  'auth/signup',
  'auth/forgot-password',
  'profile',
  'settings',
  'review',
  'terms',
  'privacy',
  'account-deletion',
  'data-export',
];

export interface RootStackProps {
  /** The colour of the status bar's content: "dark" on a light background. */
  statusBarStyle: 'dark' | 'light';
  backgroundColor: string;
}

export function RootStack({ statusBarStyle, backgroundColor }: RootStackProps) {
  // The background shows while the code of a route is on its way.
  const theme = { ...DefaultTheme, colors: { ...DefaultTheme.colors, background: backgroundColor } };
  // On a phone that lies on its side, the camera is cut out of the page. Screens mind what is above and below them.
  const { left, right } = useSafeAreaInsets();
  const contentStyle = { backgroundColor, paddingLeft: left, paddingRight: right };
  return (
    <>
      <LowEndDeviceRuntime />
      <OrientationTransitionOverlay />
      <AndroidNavigationBarController />
      <SystemStatusBar style={statusBarStyle} />
      <KeyboardRoom>
        <ThemeProvider value={theme}>
          <Stack screenOptions={{ headerShown: false, contentStyle }}>
            {routes.map((name) => (
              <Stack.Screen key={name} name={name} />
            ))}
          </Stack>
        </ThemeProvider>
      </KeyboardRoom>
      <DialogHost />
    </>
  );
}
