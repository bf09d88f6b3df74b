import type { SqlValue } from '@/platform/storage/sqlite';
import type { BranchOwned, Sender } from './branchOwned';

/** Whatever a business keeps a record of. `updatedAt` and `sittingId` are set by each save. */
export interface BusinessRecord extends BranchOwned {
  id: string;
  updatedAt: string;
  /** The sitting of its device in which it was entered, or changed last. */
  sittingId?: string;
}

export interface RecordScope {
  businessId: string;
  /** Only that branch's own records; absent: those of all branches and of the whole business. */
  branchId?: string;
}

/** Parts of SQL, always written in the code: what people type goes into `params`. */
export interface RecordQuery {
  /** A condition on the declared columns, and `id`, `branch_id`, `updated_at`. */
  where?: string;
  params?: readonly SqlValue[];
  /** A text that the column `search` has to hold, as `searchForm` writes it. */
  search?: string;
  order?: string;
  limit?: number;
  offset?: number;
}

export interface PageQuery extends Omit<RecordQuery, 'order' | 'offset'> {
  /** The column by which the page is sorted. Records with equal values are sorted by id. */
  by: string;
  descending?: boolean;
  /** `next` of the page before. */
  after?: string | null;
}

export interface RecordPage<R> {
  records: R[];
  /** Null after the last page. */
  next: string | null;
}

/** An entry that somebody adds to a list that only grows: written once, never changed, never removed. */
export interface Item {
  id: string;
  /** One more than the highest that the device knew in the record: the order of things, whatever the clocks say. */
  seq: number;
  at: string;
  deviceId: string;
  sittingId?: string;
  /**
   * The device of a kitchen or an order taker that told this one of the item: whoever sends it to the cloud
   * didn't enter it.
   */
  toldBy?: string;
  /** Written by the cloud alone. */
  sentBy?: Sender;
}
