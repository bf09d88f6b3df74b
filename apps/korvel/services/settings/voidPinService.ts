/** A branch has one PIN, which its owner sets. Screens call it the Owner, Manager or Void PIN. */
export interface PinScope {
  businessId: string;
  branchId: string;
}

export interface PinCheckResult {
  authorized: boolean;
  /** The branch has no PIN. */
  notSet?: true;
}

// Stand-in: no PIN can be set before the security settings are here, so no branch has one.

export const hasVoidPin = async (_scope?: PinScope): Promise<boolean> => false;

export const verifyVoidPin = async (_pin: string, _scope?: PinScope): Promise<PinCheckResult> => ({
  authorized: false,
  notSet: true,
});
