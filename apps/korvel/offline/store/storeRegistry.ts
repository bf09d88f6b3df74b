// Every store of the device enters itself here, whatever it keeps its records in: a reset goes through this list, and so forgets none of
// them. The tables of the business's file are in a list of their own, since they are emptied together.

/** A branch of a business; a session is one, too. */
export interface BranchScope {
  businessId: string;
  branchId: string;
}

export interface RegisteredStore {
  readonly name: string;
  /** Removes the operational records of a branch. */
  empty?(branch: BranchScope): Promise<void>;
  /** Drops memory copies, so that the next read finds what is stored by then. */
  forget?(): void;
}

const stores = new Map<string, RegisteredStore>();

export function registerStore(store: RegisteredStore): void {
  stores.set(store.name, store);
}

export const registeredStores = (): RegisteredStore[] => [...stores.values()];

export function forgetAllStores(): void {
  for (const store of stores.values()) store.forget?.();
}
