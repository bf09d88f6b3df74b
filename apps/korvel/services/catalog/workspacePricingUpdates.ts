import { fillText } from '@/platform/values/filledText';

export interface WorkspacePricingUpdate {
  id: string;
  /** Absent: many prices were changed at once. */
  itemName?: string;
  branchNames: readonly string[];
  updatedItems: number;
  /** Goods that keep their price: nothing says how many of their unit the main branch's is. */
  inOtherUnits: readonly string[];
  /** Changed in the main branch; otherwise that one's prices were put back. */
  authoritative: boolean;
}

const listeners = new Set<(update: WorkspacePricingUpdate) => void>();

/** Tells the screens what has become of a new price in the branches. */
export function publishWorkspacePricingUpdate(update: Omit<WorkspacePricingUpdate, 'id'>): void {
  const published = { ...update, id: `pricing-${Date.now()}` };
  for (const listener of [...listeners]) listener(published);
}

export function subscribeWorkspacePricingUpdates(
  listener: (update: WorkspacePricingUpdate) => void,
): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export const UNLIKE_UNITS = 'Prices that stay as they were';

/** Why goods still have their own price. */
export const unlikeUnitsText = (names: readonly string[]): string =>
  fillText(
    '{names}: two branches count this in different units, and nothing says how many of one the other is. Change the price there by hand, or enter how much is in a pack.',
    { names: names.slice(0, 5).join(', ') + (names.length > 5 ? ' …' : '') },
  );
