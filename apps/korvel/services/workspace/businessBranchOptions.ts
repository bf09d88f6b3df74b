import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BusinessBranchOption, SelectedBusinessBranch } from '@/apps/korvel/offline/workspace/records';

/** What a user in this role may open, from this device and the cloud. */
export async function listBusinessBranchOptions(_role: KorvelRole): Promise<BusinessBranchOption[]> {
  return [];
}

/** The same from this device alone. */
export async function listCachedBusinessBranchOptions(_role: KorvelRole): Promise<BusinessBranchOption[]> {
  return [];
}

export type BranchAfterLogin =
  { route: null; selected: SelectedBusinessBranch } | { route: '/korvel/select-business'; selected: null };

export async function resolveBusinessBranchAfterLogin(_role: KorvelRole): Promise<BranchAfterLogin> {
  return { route: '/korvel/select-business', selected: null };
}
