// An owner's new business opens on the device first and reaches the cloud when it can: without an account
// (passwordlessWorkspace) or with an e-mail and a password (pendingLocalAccount).

import { loadVerifiedKorvelSession } from '@/apps/korvel/services/session/verifiedSession';
import { syncPendingPasswordlessOwnerWorkspace } from './passwordlessWorkspace';
import { syncPendingLocalAccount } from './pendingLocalAccount';

export type { OwnerWorkspaceInput, VerticalSettings, WorkspaceIds } from './ownerWorkspaceRecords';
export {
  createPasswordlessOwnerWorkspace,
  syncPendingPasswordlessOwnerWorkspace,
} from './passwordlessWorkspace';
export {
  clearPendingLocalAccount,
  createPendingLocalAccount,
  enterPendingLocalWorkspace,
  loadPendingLocalAccount,
  type PendingAccountSync,
  type PendingLocalAccount,
  syncPendingLocalAccount,
} from './pendingLocalAccount';

/** Sends every business that was set up here and waits. True when the owner has got their cloud account by it. */
export async function sendWaitingWorkspaces(): Promise<boolean> {
  const before = await loadVerifiedKorvelSession();
  await syncPendingPasswordlessOwnerWorkspace();
  await syncPendingLocalAccount();
  return (await loadVerifiedKorvelSession())?.userId !== before?.userId;
}
