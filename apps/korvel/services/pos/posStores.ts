import type { DiscountCard, PosDiscountConfiguration } from '@/apps/korvel/offline/pos/cardDiscountRecords';
import type { LargeDiscountPolicy } from '@/apps/korvel/offline/pos/discountLimitRecords';
import { PAYMENT_METHOD_DEFINITIONS } from '@/apps/korvel/offline/pos/paymentMethods';
import type { PaymentMethodSetting } from '@/apps/korvel/offline/pos/paymentSettingRecords';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import { createOwnStore } from '@/apps/korvel/services/session/ownStores';

export const LARGE_DISCOUNTS: LargeDiscountPolicy = {
  mode: 'both',
  percentThreshold: 15,
  pesoThreshold: 500,
  requireOwnerPin: true,
};

export function completeDiscountPolicy(value: unknown): LargeDiscountPolicy {
  const known = (typeof value === 'object' && value ? value : {}) as Partial<Record<string, unknown>>;
  const number = (name: 'percentThreshold' | 'pesoThreshold') =>
    Number.isFinite(known[name]) ? (known[name] as number) : LARGE_DISCOUNTS[name];
  return {
    mode: known.mode === 'percent' || known.mode === 'peso' ? known.mode : 'both',
    percentThreshold: number('percentThreshold'),
    pesoThreshold: number('pesoThreshold'),
    requireOwnerPin: known.requireOwnerPin !== false,
  };
}

/** The limit that each device had for itself once. */
export const largeDiscountsOfDevice = createOwnStore<LargeDiscountPolicy>({
  key: 'korvel.discountPolicy.v1',
  owner: 'business',
  defaults: () => LARGE_DISCOUNTS,
  normalize: completeDiscountPolicy,
});

export type PosDiscountConfigurations = Record<DiscountCard, PosDiscountConfiguration>;

export const CARD_DISCOUNTS: PosDiscountConfigurations = {
  senior: { name: 'Senior', percentage: 10, minimumSubtotal: 0 },
  pwd: { name: 'PWD', percentage: 10, minimumSubtotal: 0 },
};

const CARD_DISCOUNTS_KEY = 'korvel.pos-discounts.v1';

/** The discounts that each device had for itself once. */
export const cardDiscountsOfDevice = createJsonStoreFamily<PosDiscountConfigurations>({
  prefix: `${CARD_DISCOUNTS_KEY}:`,
  keyOf: (businessId, branchId) => `${CARD_DISCOUNTS_KEY}:${businessId}:${branchId}`,
  defaults: () => CARD_DISCOUNTS,
  normalize(value) {
    const known = value as Partial<PosDiscountConfigurations>;
    return {
      senior: { ...CARD_DISCOUNTS.senior, ...known.senior },
      pwd: { ...CARD_DISCOUNTS.pwd, ...known.pwd },
    };
  },
});

export type PaymentSettings = Record<PaymentMethodKey, PaymentMethodSetting>;
const OFF_AT_FIRST: readonly PaymentMethodKey[] = ['card', 'others'];

/** Every method, with what is known of it. */
const completePayments = (known?: Partial<PaymentSettings> | null): PaymentSettings =>
  Object.fromEntries(
    PAYMENT_METHOD_DEFINITIONS.map(({ key }) => [
      key,
      { enabled: !OFF_AT_FIRST.includes(key), ...known?.[key], key },
    ]),
  ) as PaymentSettings;

/** The payment settings for whoever sells before there is a branch, and for what a branch has not set up. */
export const paymentSettingsOfDevice = createOwnStore<PaymentSettings>({
  key: 'korvel.paymentSettings.v1',
  owner: 'business',
  defaults: completePayments,
  normalize: (stored) =>
    completePayments(typeof stored === 'object' ? (stored as Partial<PaymentSettings>) : null),
});
