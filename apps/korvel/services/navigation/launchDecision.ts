import type { BusinessVerticalId, DeviceMode } from '@/apps/korvel/offline/workspace/types';
import { isDeviceReadable } from '@/apps/korvel/services/session/launch/deviceReadable';
import {
  type LaunchRestoreResult,
  restoreKorvelLaunchSession,
} from '@/apps/korvel/services/session/launch/launchSessionRestore';
import { routeOfDestination } from '@/apps/korvel/services/session/launch/postAuthDestination';
import { unlockSavedSession } from '@/apps/korvel/services/session/login/biometricUnlock';
import { getDedicatedDeviceRole, getDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { markPerf, measurePerf } from '@/platform/app/perf';
import { webPage } from '@/platform/page/webPage';

/** The page to which a start leads: past the landing page, which is for people who have not signed in. */
export type LaunchDecision =
  | { type: 'landing' }
  /** Nobody knows whether somebody is signed in here. */
  | { type: 'unreadable'; canLogIn: boolean }
  | { type: 'route'; route: string }
  /** A page of its own for a device with one task. */
  | { type: 'device'; route: string };

const deviceRoutes: Readonly<Partial<Record<DeviceMode, string>>> = {
  order_taker: '/korvel/pos?standalone=1&deviceRole=order_taker',
  kitchen_display: '/korvel/pwa/kitchen-display/?standalone=1&deviceRole=kitchen_display',
  customer_queue_display: '/korvel/customer-queue?standalone=1&deviceRole=customer_queue_display',
  rider: '/korvel/rider-dispatch?standalone=1&deviceRole=rider',
};

const passRoute = (path: string, pass: string) => `${path}?pass=${encodeURIComponent(pass)}&standalone=1`;

/** A browser's web app can have been installed for one pass, an employee's or a customer's. */
async function findInstalledPass(): Promise<string | undefined> {
  if (!webPage?.isStandalone()) return undefined;
  const employeePass = webPage.readCookie('korvel_employee_pass');
  if (employeePass) return passRoute('/korvel/employee-pass', employeePass);
  const loyaltyPass =
    webPage.readCookie('korvel_loyalty_pass') || (await readRememberedLoyaltyPass().catch(() => null));
  return loyaltyPass ? passRoute('/korvel/loyalty-check', loyaltyPass) : undefined;
}

async function readRememberedLoyaltyPass(): Promise<string | null> {
  const { loyaltyPublicService } = await import('@/apps/korvel/services/customers/loyaltyPublicService');
  return loyaltyPublicService.getRememberedPublicPassLaunch();
}

async function findSessionRoute(result: LaunchRestoreResult): Promise<string | undefined> {
  switch (result.type) {
    case 'monitoring':
      return '/korvel/pos-monitoring';
    case 'dashboard':
      // The login page offers to unlock once more, and the other ways in.
      return (await unlockSavedSession()) ? '/korvel/dashboard' : '/korvel/login?skipRestore=1';
    case 'destination':
      return routeOfDestination(result.destination);
    case 'none':
      return undefined;
  }
}

/**
 * Decides which page the app opens with. An edition that is made for one vertical has no landing page of its
 * own.
 */
export async function decideLaunch(dedicatedVertical?: BusinessVerticalId): Promise<LaunchDecision> {
  const mode = await getDeviceMode();
  if (getDedicatedDeviceRole() === 'order_taker' && mode !== 'order_taker') {
    // The device may have been paired, and be unreadable just now.
    if (!(await isDeviceReadable())) return { type: 'unreadable', canLogIn: false };
    return { type: 'route', route: '/korvel/ot-pair' };
  }
  const deviceRoute = deviceRoutes[mode];
  if (deviceRoute) return { type: 'device', route: deviceRoute };
  const pass = await findInstalledPass();
  if (pass) return { type: 'route', route: pass };
  const restored = await measurePerf('launch:session-restore', restoreKorvelLaunchSession).catch(() => null);
  if (!restored) return { type: 'unreadable', canLogIn: await isDeviceReadable() };
  markPerf('launch:session-restore-result', { type: restored.type });
  const route = await findSessionRoute(restored);
  if (route) return { type: 'route', route };
  return dedicatedVertical ? { type: 'route', route: loginRoute(dedicatedVertical) } : { type: 'landing' };
}

export const loginRoute = (vertical?: BusinessVerticalId): string =>
  vertical ? `/korvel/login?expectedVertical=${encodeURIComponent(vertical)}` : '/korvel/login';
