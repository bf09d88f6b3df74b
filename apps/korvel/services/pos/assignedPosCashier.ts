import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** Whose name this device prints on receipts, whoever is signed in. */
export interface AssignedPosCashier {
  employeeId: string;
  name: string;
  assignedAt: string;
}

const stored = createJsonStore<AssignedPosCashier | null>({
  key: 'korvel.pos.assignedCashier',
  defaults: () => null,
  deviceOnly: true,
  withoutBranch: () => null,
});

// Two tabs are one till: both say whose name the next receipt bears.
stored.subscribe(() => cacheAsideService.publish(['cashier']));

export const getAssignedPosCashier = (): Promise<AssignedPosCashier | null> =>
  stored.load().catch(() => null);

export const setAssignedPosCashier = async (
  cashier: Pick<AssignedPosCashier, 'employeeId' | 'name'> | null,
): Promise<void> => {
  await stored.save(cashier && { ...cashier, assignedAt: new Date().toISOString() });
};
