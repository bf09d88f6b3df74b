/*
 * Merges branch rows from the cloud with the records a device holds, without reading or storing
 * anything itself. Both list builders pass each row through the same merge: the cloud decides id,
 * status, vertical and whether a branch is primary, while the name goes to whichever side named it
 * last. The remaining functions keep names in step between the branch list and the transfer list,
 * and they return new arrays instead of changing those they are given.
 */
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { normalizeBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';

/** A branch as the cloud holds it. */
export interface BranchRow {
  id: string;
  branch_name: string;
  is_primary: boolean | null;
  status: string;
  business_vertical: string | null;
  updated_at: string | null;
}

export interface BranchActivity {
  users: readonly { branch_id: string | null }[];
  sessions: readonly { branch_id: string | null; last_active_at: string | null }[];
}

export const DEFAULT_BRANCH: BranchRecord = {
  id: 'main-branch',
  branchName: 'Main Branch',
  isPrimary: true,
  status: 'active',
  businessVertical: 'retail',
  activeUserCount: 1,
};

export const activeBranches = (branches: readonly BranchRecord[]): BranchRecord[] =>
  branches.filter((branch) => branch.status === 'active');

/**
 * A missing or unreadable time becomes 0, older than any real one here. NaN would make each
 * comparison false.
 */
const instant = (time: string | null | undefined): number => Date.parse(time ?? '') || 0;

/** A name given on this device stays until the cloud has a newer one. */
function nameOf(row: BranchRow, local: BranchRecord | undefined) {
  // A tie goes to the cloud, so a name that was uploaded with its own time is read from the row
  // afterwards.
  return local?.nameUpdatedAt && instant(local.nameUpdatedAt) > instant(row.updated_at)
    ? { branchName: local.branchName, nameUpdatedAt: local.nameUpdatedAt }
    : { branchName: row.branch_name, nameUpdatedAt: row.updated_at ?? undefined };
}

/** One branch from the cloud over what this device holds of it, which may be more than is known here. */
function branchFromRow(
  row: BranchRow,
  local: BranchRecord | undefined,
): Omit<BranchRecord, 'activeUserCount'> {
  // The order of the spreads matters: what the device alone knows, such as a count of terminals,
  // survives from the first one, and the fields after it replace stale values.
  return {
    ...local,
    id: row.id,
    ...nameOf(row, local),
    isPrimary: row.is_primary === true,
    status: row.status,
    businessVertical: normalizeBusinessVertical(row.business_vertical),
  };
}

export function branchListFromCloud(
  rows: readonly BranchRow[],
  { users, sessions }: BranchActivity,
  cached: readonly BranchRecord[],
): BranchRecord[] {
  const lastActive = new Map<string, string>();
  for (const { branch_id, last_active_at } of sessions) {
    if (!branch_id || !last_active_at) continue;
    // Times are compared as instants because their offsets may differ. The first session of a
    // branch wins against 0.
    if (instant(last_active_at) > instant(lastActive.get(branch_id)))
      lastActive.set(branch_id, last_active_at);
  }
  return rows
    .filter((row) => row.status === 'active')
    .map((row) => ({
      ...branchFromRow(
        row,
        cached.find((branch) => branch.id === row.id),
      ),
      activeUserCount: users.filter((user) => user.branch_id === row.id).length,
      lastActiveAt: lastActive.get(row.id) ?? row.updated_at ?? undefined,
    }));
}

/** The entry whose name is the newer one; the branch list's when both are as old. */
function latelyNamed(listed: BranchRecord | undefined, transfer: BranchRecord | undefined) {
  // A listed name without a time cannot claim to be newer, so the transfer entry is taken if there
  // is one.
  if (!listed?.nameUpdatedAt) return transfer ?? listed;
  return instant(listed.nameUpdatedAt) >= instant(transfer?.nameUpdatedAt) ? listed : transfer;
}

export function transferListFromCloud(
  rows: readonly BranchRow[],
  branches: readonly BranchRecord[],
  transfers: readonly BranchRecord[],
): BranchRecord[] {
  // Rows of every status stay, unlike in the branch list. The user count is set to 0 because no
  // activity is passed in here.
  return rows.map((row) => {
    const named = latelyNamed(
      branches.find((branch) => branch.id === row.id),
      transfers.find((branch) => branch.id === row.id),
    );
    return { ...branchFromRow(row, named), activeUserCount: 0 };
  });
}

/** Carries the names of the branch list over to the transfer directory. */
export function withNamesOf(
  branches: readonly BranchRecord[],
  transfers: readonly BranchRecord[],
): BranchRecord[] {
  return transfers.map((transfer) => {
    const listed = branches.find((branch) => branch.id === transfer.id);
    // Compares by identity: latelyNamed returns one of the two objects it was given, so anything
    // but the listed one means that the transfer entry keeps its name.
    if (!listed?.nameUpdatedAt || latelyNamed(listed, transfer) !== listed) return transfer;
    return { ...transfer, branchName: listed.branchName, nameUpdatedAt: listed.nameUpdatedAt };
  });
}

export function renamed(branches: readonly BranchRecord[], id: string, branchName: string, at: string) {
  const named = { branchName, nameUpdatedAt: at };
  if (branches.some((branch) => branch.id === id)) {
    return branches.map((branch) => (branch.id === id ? { ...branch, ...named } : branch));
  }
  // A branch that is not in the list yet is added with the default's status and vertical. It is
  // primary only if its id is the default's, so 'annex' is not.
  const unlisted = { ...DEFAULT_BRANCH, id, isPrimary: id === DEFAULT_BRANCH.id, activeUserCount: 0 };
  return [...branches, { ...unlisted, ...named }];
}
