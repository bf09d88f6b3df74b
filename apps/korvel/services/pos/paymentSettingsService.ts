import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/records';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  METHODS_OF_CONTEXT,
  PAYMENT_METHOD_DEFINITIONS,
  type PaymentContext,
  paymentMethodLabel,
} from './paymentMethods';

/** How a branch takes one method: what cashiers and customers see of it. */
export interface PaymentMethodSetting {
  key: PaymentMethodKey;
  enabled: boolean;
  accountName?: string;
  accountNumber?: string;
  qrImageUri?: string;
  qrReference?: string;
  notes?: string;
  /** The codes of store credit and gift cards. Whoever redeems them knows their fields. */
  instruments?: unknown[];
  updatedAt?: string;
}

export type PaymentSettings = Record<PaymentMethodKey, PaymentMethodSetting>;

const GLOBAL_KEY = 'korvel.paymentSettings.v1';
const OFF_AT_FIRST: readonly PaymentMethodKey[] = ['card', 'others'];

function complete(stored: unknown): PaymentSettings {
  const known = (typeof stored === 'object' ? stored : null) as Partial<PaymentSettings> | null;
  const settings = PAYMENT_METHOD_DEFINITIONS.map(({ key }) => [
    key,
    { enabled: !OFF_AT_FIRST.includes(key), ...known?.[key], key },
  ]);
  return Object.fromEntries(settings);
}

/** Null: never set up. */
const stored = createJsonStoreFamily<PaymentSettings | null>({
  prefix: GLOBAL_KEY,
  keyOf: (...ids) => [GLOBAL_KEY, ...ids.map(encodeURIComponent)].join(':'),
  defaults: () => null,
  normalize: complete,
});

const storeOf = (scope?: BranchScope) => (scope ? stored.of(scope.businessId, scope.branchId) : stored.of());

/** A branch that was never set up goes by the device's settings. */
const startOf = async (scope?: BranchScope): Promise<PaymentSettings> =>
  (scope && (await storeOf().load())) || complete(null);

const listeners = new Set<() => void>();

export const paymentSettingsService = {
  getAll: async (scope?: BranchScope): Promise<PaymentSettings> =>
    (await storeOf(scope).load()) ?? (await startOf(scope)),

  /** What may be chosen here, never nothing. */
  async getEnabled(context: PaymentContext, scope?: BranchScope): Promise<PaymentMethodKey[]> {
    const settings = await paymentSettingsService.getAll(scope);
    const enabled = METHODS_OF_CONTEXT[context].filter((method) => settings[method].enabled === true);
    return enabled.length > 0 ? enabled : ['cash'];
  },

  isAllowed: (context: PaymentContext, method: PaymentMethodKey): boolean =>
    METHODS_OF_CONTEXT[context].includes(method),

  label: paymentMethodLabel,

  /** Hears every change, of whichever branch. */
  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },

  async update(
    key: PaymentMethodKey,
    patch: Partial<PaymentMethodSetting>,
    scope?: BranchScope,
  ): Promise<PaymentSettings> {
    const start = await startOf(scope);
    const settings = await storeOf(scope).update((current) => {
      const before = current ?? start;
      const setting = { ...before[key], ...patch, key, updatedAt: new Date().toISOString() };
      return { ...before, [key]: setting };
    });
    for (const listener of [...listeners]) listener();
    cacheAsideService.publish(['settings']);
    return settings ?? start;
  },
};
