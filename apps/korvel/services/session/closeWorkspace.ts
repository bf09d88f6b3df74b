import { clearSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { clearKorvelSessionMemory } from './korvelSession';
import { clearLocalOwnerSession } from './localAccounts';
import { markExplicitKorvelLogout } from './verifiedSession';

/** Leaves nobody at work on this device, whatever fails. The cloud's sign-in is the caller's to end: it may take long. */
export async function closeWorkspace(): Promise<void> {
  await Promise.allSettled([
    clearLocalOwnerSession(),
    clearSelectedBusinessBranch(),
    markExplicitKorvelLogout(),
  ]);
  clearKorvelSessionMemory();
}
