import { act } from '@testing-library/react-native';
import { Slot } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import type { ReactElement } from 'react';
import { Dimensions } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { KorvelAccessProvider } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { BusinessWorkspaceProvider } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { NoWalkthrough } from '@/ui/context/guidedWalkthrough';
import { DialogHost } from '@/ui/DialogHost';

export const phone = { width: 390, height: 820 };
export const tablet = { width: 1180, height: 820 };

export interface ScreenSettings {
  /** With its parameters, as a link would open it. */
  path?: string;
  role?: KorvelRole;
  vertical?: KorvelSession['businessVertical'];
  size?: { width: number; height: number };
}

function Layout() {
  const metrics = {
    frame: { x: 0, y: 0, ...Dimensions.get('window') },
    insets: { top: 24, right: 0, bottom: 0, left: 0 },
  };
  return (
    <SafeAreaProvider initialMetrics={metrics}>
      <KorvelAccessProvider>
        <BusinessWorkspaceProvider>
          <NoWalkthrough>
            <Slot />
            <DialogHost />
          </NoWalkthrough>
        </BusinessWorkspaceProvider>
      </KorvelAccessProvider>
    </SafeAreaProvider>
  );
}

/** Opens a screen as somebody who is signed in sees it: real rights, stores, routes and dialogs around it. */
export async function openScreen(
  shown: ReactElement,
  { path = '/korvel/dashboard', role = 'owner', vertical = 'retail', size = phone }: ScreenSettings = {},
) {
  const session: KorvelSession = {
    userId: 'test-user',
    businessId: 'test-business',
    branchId: 'test-branch',
    role,
    businessVertical: vertical,
  };
  act(() => Dimensions.set({ window: { ...size, scale: 1, fontScale: 1 } }));
  await enterWorkplace(session);
  // The router's test kit starts a clock anew: news that waits for the one of an earlier test would hold up all news after it.
  if ('clock' in setTimeout) act(() => void jest.advanceTimersByTime(100));
  const [page = ''] = path.slice(1).split('?');
  const app = renderRouter(
    { _layout: Layout, [page]: () => shown, '[...elsewhere]': () => null },
    { initialUrl: path },
  );
  await act(async () => {});
  return { session, path: app.getPathname, address: app.getPathnameWithParams };
}
