import { type AssignedPosCashier, assignedCashier } from './posStores';

export const getAssignedPosCashier = (): Promise<AssignedPosCashier | null> =>
  assignedCashier.load().catch(() => null);

/** Tells of a new cashier, also when another tab of the browser, which is the same till, has chosen them. */
export const onAssignedPosCashier = (listener: () => void): (() => void) =>
  assignedCashier.subscribe(listener);

export const setAssignedPosCashier = async (
  cashier: Pick<AssignedPosCashier, 'employeeId' | 'name'> | null,
): Promise<void> => {
  await assignedCashier.save(cashier && { ...cashier, assignedAt: new Date().toISOString() });
};
