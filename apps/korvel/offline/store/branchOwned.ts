export interface BranchOwned {
  businessId: string;
  /** Absent: the whole business. */
  branchId?: string;
}

/** Tills are shared, and what was entered offline may go up under the next login: the cloud says whose that was. */
export interface Sender {
  id: string;
  name?: string;
  /** Who sent it once they had left. */
  handedInBy?: Sender;
}
