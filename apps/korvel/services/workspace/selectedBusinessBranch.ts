import type { KorvelRole, KorvelSession } from '@/apps/korvel/offline/session/records';
import type { BusinessVerticalId, SelectedBusinessBranch } from '@/apps/korvel/offline/workspace/records';

export {
  KORVEL_SELECTED_CONTEXT_KEY,
  readStoredSelectedBusinessId,
} from '@/apps/korvel/offline/workspace/selectedContextKey';

export type BusinessBranchSelection = Omit<SelectedBusinessBranch, 'selectedAt'>;

export interface CommittedBusinessBranch {
  selected: SelectedBusinessBranch;
  session: KorvelSession | null;
}

export async function getSelectedBusinessBranch(): Promise<SelectedBusinessBranch | null> {
  return null;
}

export function peekSelectedBusinessBranch(): SelectedBusinessBranch | null {
  return null;
}

export async function setSelectedBusinessBranch(
  selection: BusinessBranchSelection,
): Promise<SelectedBusinessBranch> {
  return { ...selection, selectedAt: new Date().toISOString() };
}

export async function clearSelectedBusinessBranch(): Promise<void> {}

export async function commitSelectedBusinessBranch(
  choice: {
    businessId: string;
    branchId: string;
    role: KorvelRole;
    businessVertical?: BusinessVerticalId;
    businessName?: string;
    branchName?: string;
  },
  _session?: KorvelSession | null,
): Promise<CommittedBusinessBranch> {
  return { selected: await setSelectedBusinessBranch(choice), session: null };
}
