import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import {
  type LaunchRestoreResult,
  restoreKorvelLaunchSession,
} from '@/apps/korvel/services/session/launch/launchSessionRestore';
import { routeOfDestination } from '@/apps/korvel/services/session/launch/postAuthDestination';
import { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';
import { syncPendingLocalAccount } from '@/apps/korvel/services/session/setup/pendingLocalAccount';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { promptBiometricUnlock, UNLOCK, unlockSavedSession } from './biometricUnlock';
import type { LoginResult } from './logIn';

/** The state with which the login page opens. */
export type SavedLogin =
  | { type: 'opened'; route: string }
  | { type: 'none' }
  /** Somebody is signed in, but did not unlock the app. */
  | { type: 'locked' };

const readSaved = (): Promise<KorvelSession | null> => loadVerifiedKorvelSession().catch(() => null);

async function routeOfSavedSession(): Promise<string> {
  const saved = await readSaved();
  return saved ? getKorvelLandingRoute(saved.role) : '/korvel/dashboard';
}

async function readLaunch(): Promise<LaunchRestoreResult> {
  if (isSupabaseConfigured) return restoreKorvelLaunchSession();
  return { type: (await loadVerifiedKorvelSession()) ? 'dashboard' : 'none' };
}

/** Nobody logs in twice: whoever is signed in on this device goes on, once they have unlocked it. */
export async function reopenSavedLogin(): Promise<SavedLogin> {
  const launch = await readLaunch();
  switch (launch.type) {
    case 'none':
      return { type: 'none' };
    case 'monitoring':
      return { type: 'opened', route: '/korvel/pos-monitoring' };
    case 'destination':
      return { type: 'opened', route: routeOfDestination(launch.destination) };
    case 'dashboard':
      if (!(await unlockSavedSession())) return { type: 'locked' };
      return { type: 'opened', route: await routeOfSavedSession() };
  }
}

export async function unlockWithBiometrics(): Promise<LoginResult> {
  const saved = await readSaved();
  if (!saved) {
    return {
      type: 'refused',
      error: {
        kind: 'USER_ACTION_NEEDED',
        title: 'Password login required.',
        message: 'No saved session exists on this device yet. Sign in with your email and password first.',
      },
    };
  }
  if (!(await promptBiometricUnlock(UNLOCK))) return { type: 'declined' };
  syncPendingLocalAccount().catch(() => undefined);
  const isMonitor = saved.role === 'owner_monitor';
  return { type: 'opened', route: isMonitor ? '/korvel/pos-monitoring' : '/korvel/dashboard' };
}
