import { isKorvelRole, type KorvelRole, type KorvelSession } from '@/apps/korvel/offline/session/records';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { registerStore } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId, SelectedBusinessBranch } from '@/apps/korvel/offline/workspace/records';
import { KORVEL_SELECTED_CONTEXT_KEY } from '@/apps/korvel/offline/workspace/selectedContextKey';
import {
  loadVerifiedKorvelSession,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/services/session/verifiedSession';
import { keyValueStore } from '@/platform/keyValueStore';
import { normalizeBusinessVertical } from './businessVerticals';

export {
  KORVEL_SELECTED_CONTEXT_KEY,
  readStoredSelectedBusinessId,
} from '@/apps/korvel/offline/workspace/selectedContextKey';

export type BusinessBranchSelection = Omit<SelectedBusinessBranch, 'selectedAt'>;

const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

let holdsUnusable = false;

function asSelection(stored: unknown): SelectedBusinessBranch | null {
  const selection = stored as Partial<SelectedBusinessBranch> | null;
  holdsUnusable = !(
    isText(selection?.businessId) &&
    isText(selection.branchId) &&
    isKorvelRole(selection.role)
  );
  if (holdsUnusable) return null;
  const { businessVertical, ...rest } = selection as SelectedBusinessBranch;
  return businessVertical ? { ...rest, businessVertical: normalizeBusinessVertical(businessVertical) } : rest;
}

const selected = createJsonStore<SelectedBusinessBranch | null>({
  key: KORVEL_SELECTED_CONTEXT_KEY,
  defaults: () => null,
  normalize: asSelection,
});

/**
 * Where this browser tab works. Another tab may move on to another branch; a till in the middle of a sale must not
 * follow it there.
 */
let ofThisTab: SelectedBusinessBranch | null = null;

/** For a tab in which somebody else works from now on. */
export function forgetSelectedBusinessBranch(): void {
  ofThisTab = null;
  selected.forget();
}

// A reset or a restore of the device means this tab as well.
registerStore({
  name: 'memory:selectedBusinessBranch',
  empty: async (branch) => {
    if (!branch) ofThisTab = null;
  },
  forget() {
    ofThisTab = null;
  },
});

function stayWith(selection: SelectedBusinessBranch | null): SelectedBusinessBranch | null {
  ofThisTab = keyValueStore.hasOtherWriters ? selection : null;
  return selection;
}

/** The business, branch and role in which this device works; null while nobody has chosen. */
export async function getSelectedBusinessBranch(): Promise<SelectedBusinessBranch | null> {
  if (ofThisTab) return ofThisTab;
  const selection = await selected.load().catch(() => null);
  if (!selection && holdsUnusable) {
    holdsUnusable = false;
    await selected.remove().catch(() => {});
  }
  return ofThisTab ?? stayWith(selection);
}

/** The same from memory: null also before it was first read. */
export function peekSelectedBusinessBranch(): SelectedBusinessBranch | null {
  return ofThisTab ?? selected.peek() ?? null;
}

export async function setSelectedBusinessBranch(
  selection: BusinessBranchSelection,
): Promise<SelectedBusinessBranch> {
  const record = { ...selection, selectedAt: new Date().toISOString() };
  await selected.save(record);
  stayWith(record);
  return record;
}

export async function clearSelectedBusinessBranch(): Promise<void> {
  stayWith(null);
  await selected.remove();
}

export interface BusinessBranchChoiceMade {
  businessId: string;
  branchId: string;
  /** The view asked for. Only an owner can choose it freely. */
  role: KorvelRole;
  /** The user's roles in that branch, where the cloud has told them. */
  heldRoles?: readonly KorvelRole[];
  businessVertical?: BusinessVerticalId;
  businessName?: string;
  branchName?: string;
}

/** Where someone works never changes what they may do there: the role comes from the sign-in or the branch. */
function roleInBranch(own: KorvelRole, held: readonly KorvelRole[] = []): KorvelRole {
  const [first] = held;
  return !first || held.includes(own) || own === 'owner_monitor' ? own : first;
}

/** Moves the device, and whoever is signed in on it, to another business or branch. */
export async function commitSelectedBusinessBranch(
  choice: BusinessBranchChoiceMade,
  session?: KorvelSession | null,
): Promise<{ selected: SelectedBusinessBranch; session: KorvelSession | null }> {
  const { businessId, branchId, businessVertical } = choice;
  if (!session) {
    const selection = { businessId, branchId, role: choice.role, businessVertical };
    return { selected: await setSelectedBusinessBranch(selection), session: null };
  }
  // The session at hand may be an owner's preview of another role; the verified one tells who it is.
  const verified = await loadVerifiedKorvelSession().catch(() => null);
  const role = roleInBranch(verified?.role ?? session.role, choice.heldRoles);
  const moved: KorvelSession = {
    ...session,
    businessId,
    branchId,
    role,
    businessVertical: businessVertical ?? session.businessVertical,
    businessName: choice.businessName?.trim() || session.businessName,
    branchName: choice.branchName?.trim() || session.branchName,
  };
  await saveVerifiedKorvelSession(moved);
  const view = role === 'owner' || role === 'super_admin' ? choice.role : role;
  const selection = { businessId, branchId, role: view, businessVertical };
  return { selected: await setSelectedBusinessBranch(selection), session: moved };
}
