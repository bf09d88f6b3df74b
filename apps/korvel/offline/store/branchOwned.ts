import type { BranchScope } from './storeRegistry';

export interface BranchOwned {
  businessId: string;
  /** Absent: the whole business. */
  branchId?: string;
}

/** Tills are shared, and what was entered offline may go up under the next login: the cloud says whose that was. */
export interface Sender {
  id: string;
  name?: string;
}

/** For filters: true for whatever stays when the branch is reset. */
export const notOfBranch =
  ({ businessId, branchId }: BranchScope) =>
  (record: BranchOwned): boolean =>
    record.businessId !== businessId || record.branchId !== branchId;
