import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { createOwnStore } from '@/apps/korvel/services/session/ownStores';
import { type CashierViewPolicy, DEFAULT_CASHIER_VIEW_POLICY, normalizePolicy } from './cashierViewPolicy';

/** Whether the owner has handed the device over. Whoever else signs in on it has a view of their own. */
export interface HandedOver {
  active: boolean;
  enteredAt?: string;
  /** Whose PIN leads back: a cashier may have turned to another branch since, which has none. */
  enteredIn?: BranchScope;
}

export const handOvers = createOwnStore<HandedOver>({
  key: 'korvel.cashierView.v2',
  owner: 'account',
  defaults: () => ({ active: false }),
});

/** What the owner of a business leaves to counter staff in Cashier View. */
export const cashierViewPolicies = createOwnStore<CashierViewPolicy>({
  key: 'korvel.cashierViewPolicy.v1',
  owner: 'business',
  defaults: () => DEFAULT_CASHIER_VIEW_POLICY,
  normalize: normalizePolicy,
});
