/*
 * Decides at launch which page can open without a login. A recorded logout settles it first, then
 * the session saved on the device, and only without one is the cloud sign-in asked and turned into
 * a destination. Where the cloud brings nothing or fails, the saved session is read once more, and
 * its absence means that somebody has to log in.
 */
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  hasExplicitKorvelLogout,
  loadVerifiedKorvelSession,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import { tillOf } from '@/apps/korvel/services/cloud/cloudSession';
import { getCurrentAuthSession } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { markPerf, measurePerf } from '@/platform/app/perf';
import { type PostAuthDestination, resolvePostAuthDestination } from './postAuthDestination';

/** The pages that the app may open without asking anybody to log in. */
export type LaunchRestoreResult =
  { type: 'none' | 'dashboard' | 'monitoring' } | { type: 'destination'; destination: PostAuthDestination };

const resultOf = (session: KorvelSession | null): LaunchRestoreResult => {
  if (!session) return { type: 'none' };
  return { type: session.role === 'owner_monitor' ? 'monitoring' : 'dashboard' };
};

/**
 * The id decides, or else the email without regard to case. The check for an email matters:
 * without it, a user and a session that both lack one would compare undefined with undefined and
 * pass as the same person.
 */
function isSameUser(session: KorvelSession, user: { id: string; email?: string }): boolean {
  const email = user.email?.toLowerCase();
  return session.userId === user.id || Boolean(email && session.email?.toLowerCase() === email);
}

/** Restores a session from a cloud sign-in that outlived the saved session; null without one. */
async function restoreFromCloud(): Promise<LaunchRestoreResult | null> {
  // A rejection here is not caught in this function: the caller turns it into null and goes on to
  // the saved session.
  const auth = await measurePerf('session-restore:supabase-session', getCurrentAuthSession);
  const user = auth?.user;
  markPerf('session-restore:auth-session-result', { hasUser: Boolean(user) });
  // A till is nobody: whoever works at it enters their PIN.
  if (!user || tillOf(user)) return null;

  const email = user.email ?? '';
  const destination = await measurePerf(
    'session-restore:post-auth-destination',
    () => resolvePostAuthDestination(user.id, email),
    { hasEmail: email !== '' },
  );
  markPerf('session-restore:destination-result', { type: destination.type });

  if (destination.type === 'no_account') {
    // Another step of the start may have signed somebody in meanwhile.
    const saved = await measurePerf('session-restore:verified-cache-read', loadVerifiedKorvelSession);
    // A saved session of somebody else does not count, so the answer then depends on whether the
    // cloud could be asked.
    if (saved && isSameUser(saved, user)) return { type: 'dashboard' };
    // Nobody is told that they have no workspace because there is no network.
    if (destination.unconfirmed) return null;
  }
  if (destination.type === 'dashboard') {
    const session = await measurePerf('session-restore:korvel-session', getKorvelSession);
    if (session) {
      // Saved so that the next launch finds it on its first read and need not go through the
      // cloud.
      await measurePerf('session-restore:verified-cache-write', () => saveVerifiedKorvelSession(session));
    }
    // The destinations have no page for monitoring, so the role has to be looked up here before
    // the dashboard is answered.
    if (session?.role === 'owner_monitor') return { type: 'monitoring' };
  }
  return { type: 'destination', destination };
}

export async function restoreKorvelLaunchSession(): Promise<LaunchRestoreResult> {
  // This has to come before both reads: a saved session or a cloud sign-in that is still there
  // would otherwise reopen the app after a logout.
  if (await measurePerf('session-restore:explicit-logout-check', hasExplicitKorvelLogout)) {
    return { type: 'none' };
  }
  const saved = await measurePerf('session-restore:launch-cache-read', loadVerifiedKorvelSession);
  if (saved) {
    const { businessId, branchId } = saved;
    markPerf('session-restore:launch-cache-hit', { businessId, branchId });
    return resultOf(saved);
  }
  // An error counts like null, so a launch without a network still reaches the read below.
  const restored = await restoreFromCloud().catch(() => null);
  if (restored) return restored;
  return resultOf(
    await measurePerf('session-restore:offline-verified-cache-read', loadVerifiedKorvelSession),
  );
}
