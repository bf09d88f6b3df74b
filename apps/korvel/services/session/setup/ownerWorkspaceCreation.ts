// An owner's new business opens on the device first and reaches the cloud when it can: without an account
// (passwordlessWorkspace) or with an e-mail and a password (pendingLocalAccount).

import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import {
  hasWaitingPasswordlessWorkspace,
  syncPendingPasswordlessOwnerWorkspace,
} from './passwordlessWorkspace';
import { loadPendingLocalAccount, syncPendingLocalAccount } from './pendingLocalAccount';

export const hasWaitingWorkspaces = async (): Promise<boolean> =>
  (await hasWaitingPasswordlessWorkspace()) || (await loadPendingLocalAccount()) !== null;

/** Sends every business that was set up here and waits. The answer is who is signed in after that. */
export async function sendWaitingWorkspaces(): Promise<KorvelSession | null> {
  await syncPendingPasswordlessOwnerWorkspace();
  await syncPendingLocalAccount();
  return loadVerifiedKorvelSession();
}
