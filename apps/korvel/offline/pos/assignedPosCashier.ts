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
  owner: 'till',
  withoutBranch: () => null,
});

export const getAssignedPosCashier = (): Promise<AssignedPosCashier | null> =>
  stored.load().catch(() => null);

/** Also when another tab of the browser, which is the same till, has chosen them. */
export const onAssignedPosCashier = (listener: () => void): (() => void) => stored.subscribe(listener);

export const setAssignedPosCashier = async (
  cashier: Pick<AssignedPosCashier, 'employeeId' | 'name'> | null,
): Promise<void> => {
  await stored.save(cashier && { ...cashier, assignedAt: new Date().toISOString() });
};
