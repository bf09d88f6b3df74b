// Every store of the device enters itself here, whatever it keeps its records in. Backup, restore and reset go
// through this list alone, and so forget none of them.

/** A branch of a business; a session is one, too. */
export interface BranchScope {
  businessId: string;
  branchId: string;
}

export type StoredRow = readonly [id: string, value: string];

export interface StorePage {
  rows: StoredRow[];
  /** Where the next page goes on; null after the last one. */
  next: string | null;
}

export interface RegisteredStore {
  /** Lasting: a backup tells by it where its rows belong. */
  readonly name: string;
  /** Reads the stored rows page by page. Absent where a backup has nothing to take along. */
  copyOut?(after?: string): Promise<StorePage>;
  /** Writes rows of `copyOut` over those of the same ids. */
  putBack?(rows: readonly StoredRow[]): Promise<void>;
  /** Removes everything, or only the operational records of one branch. */
  empty(branch?: BranchScope): Promise<void>;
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

/** Everything that is stored, a page at a time, for a backup. */
export async function* copyOutRecords(): AsyncGenerator<{ store: string; rows: StoredRow[] }> {
  for (const store of registeredStores()) {
    if (!store.copyOut) continue;
    let after: string | undefined;
    do {
      const page = await store.copyOut(after);
      if (page.rows.length > 0) yield { store: store.name, rows: page.rows };
      after = page.next ?? undefined;
    } while (after !== undefined);
  }
}
