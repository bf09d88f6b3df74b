import type { OwnerBusinessRecord } from '@/apps/korvel/offline/workspace/records';

export const KORVEL_ACTIVE_BUSINESS_KEY = 'korvel.activeBusiness.v1';

export interface OwnerBusinessSnapshot {
  businessId: string;
  branchId: string;
  ownerUserId: string;
  ownerName: string;
  ownerEmail: string;
  businessName: string;
  businessType: string;
  branchName: string;
  country: string;
  currency: string;
  timezone: string;
}

export type OwnerBusinessPatch = Partial<Omit<OwnerBusinessRecord, 'businessId' | 'updatedAt'>>;

export async function registerOwnerBusinessSnapshot(
  _input: OwnerBusinessSnapshot,
): Promise<OwnerBusinessRecord> {
  throw new Error('Not built yet.');
}

export async function updateOwnerBusinessRecord(
  _businessId: string,
  _patch: OwnerBusinessPatch,
): Promise<OwnerBusinessRecord | null> {
  return null;
}

export async function findOwnerBusinessByEmail(_email: string): Promise<OwnerBusinessRecord | null> {
  return null;
}

export async function removeOwnerBusinessRecord(_businessId: string): Promise<void> {}

export async function getActiveOwnerBusiness(): Promise<OwnerBusinessRecord | null> {
  return null;
}

export async function listQueuedOwnerBusinesses(): Promise<OwnerBusinessRecord[]> {
  return [];
}
