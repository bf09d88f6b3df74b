import type { SyncModuleKey } from './syncModules';

export type JsonRecord = Record<string, unknown>;

export type ModuleSyncOperation = 'INSERT' | 'UPDATE' | 'DELETE';

/** One change of a cloud record, as a device pulls it. */
export interface ModuleSyncChange {
  version: number;
  module: SyncModuleKey | 'shared';
  dataset: string;
  table: string;
  /** The record's id in the cloud; `localId` is its id on the devices, where that differs. */
  entityId: string;
  localId?: string;
  parentId?: string;
  /** Absent for a deletion. */
  record?: JsonRecord;
  /** The part of a deleted row that the cloud keeps. */
  tombstone?: JsonRecord;
  operation: ModuleSyncOperation;
  changedAt: string;
}

export interface ModuleSyncScope {
  module: SyncModuleKey;
  businessId: string;
  branchId: string;
  userId?: string;
}

export interface ModuleSyncBatch extends ModuleSyncScope {
  changes: ModuleSyncChange[];
  /** The last arrival of the device's own changes when the cloud was asked for these. */
  askedAfter?: number;
  /** One of many pages that a device gets when it joins. */
  isOfSnapshot?: boolean;
}

/** The answer to changes that were read before some of this device's own had arrived: they are asked for once more. */
export const OUTDATED = 'outdated';

/** Receives the cloud's changes of some tables in a dataset: their owner registers it. */
export interface ModuleSyncAdapter {
  dataset: string;
  /** A change of a table that nobody handles stops the dataset instead of getting lost. */
  handledTables: readonly string[];
  /**
   * The names that the change bus is told after a pull that has changed something. Absent: the owner tells
   * it.
   */
  domains?: readonly string[];
  /** Absent: every module. */
  supports?(module: SyncModuleKey): boolean;
  /** Pushes the owner's waiting changes before a pull. */
  flush?(scope: ModuleSyncScope): Promise<unknown>;
  /** Reloads all its tables. Without it the dataset is never taken from a snapshot, so never for the first time. */
  bootstrap?(scope: ModuleSyncScope): Promise<unknown>;
  /** `bootstrap` reads less than the general snapshot, and takes its place. */
  bootstrapsFirst?: boolean;
  /**
   * The records (cloud or local ids) whose own change still waits for upload. Their pulled changes are left out;
   * the upload raises the dataset's version, so the record comes back by itself.
   */
  unsentIds?(scope: ModuleSyncScope): Promise<ReadonlySet<string>>;
  /** Answers `OUTDATED` when it took in nothing. */
  applyChanges(batch: ModuleSyncBatch): Promise<unknown>;
  /** The user may not read the dataset, or not any more: removes what came from the cloud. */
  close?(businessId: string): Promise<unknown>;
}

export interface ModuleSyncRequest extends ModuleSyncScope {
  /** Absent: every enabled dataset. */
  datasets?: readonly string[];
  reason: string;
  allowSnapshot?: boolean;
}
