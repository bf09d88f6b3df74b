import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** Whose name this device prints on receipts, whoever is signed in. */
export interface AssignedPosCashier {
  employeeId: string;
  name: string;
  assignedAt: string;
}

export const assignedCashier = createJsonStore<AssignedPosCashier | null>({
  key: 'korvel.pos.assignedCashier',
  defaults: () => null,
  owner: 'till',
  withoutBranch: () => null,
});
