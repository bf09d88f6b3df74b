import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';

export type AuditPriority = 'critical' | 'important' | 'routine';

export interface AuditActor {
  id?: string;
  email?: string;
  name?: string;
  role?: string;
}

/** One change of consequence: who did what to which record, and how it ended. */
export interface AuditEvent extends BusinessRecord {
  /** "<area>.<what happened>", as in "sale.voided". */
  eventType: string;
  /** The area as people know it: "POS", "Inventory". */
  module: string;
  action: string;
  summary: string;
  /** The record that it happened to, as people know it: "PO-0012 · Mang Tomas". */
  about?: string;
  /** Pesos. */
  amount?: number;
  branchId: string;
  entityType: string;
  entityId: string;
  relatedRoute?: string;
  relatedIds?: unknown;
  actor: AuditActor;
  deviceId?: string;
  /** What people call that device. */
  deviceLabel?: string;
  /** Done on this device, done through the cloud, or read back from there. */
  source: 'local_offline' | 'online' | 'sync';
  outcome: 'success' | 'failed' | 'rejected';
  priority: AuditPriority;
  before?: unknown;
  after?: unknown;
  changedFields?: string[];
  failureReason?: string;
  createdAt: string;
  syncStatus: 'pending' | 'failed' | 'synced';
}

/** What a writer tells of an event; the trail fills in the rest. */
export type AuditEntry = Omit<
  AuditEvent,
  'id' | 'priority' | 'createdAt' | 'updatedAt' | 'syncStatus' | 'outcome'
> &
  Partial<Pick<AuditEvent, 'id' | 'priority' | 'createdAt' | 'syncStatus' | 'outcome'>>;
