import {
  CARD_DISCOUNTS,
  cardDiscounts,
  type DiscountCard,
  type PosDiscountConfiguration,
  type PosDiscountConfigurations,
} from '@/apps/korvel/services/pos/posStores';

/** Answers the discounts at once; the defaults before the first load. */
export const peekPosDiscountConfigurations = (
  businessId: string,
  branchId: string,
): PosDiscountConfigurations => cardDiscounts.of(businessId, branchId).peek() ?? CARD_DISCOUNTS;

export const loadPosDiscountConfigurations = (
  businessId: string,
  branchId: string,
): Promise<PosDiscountConfigurations> =>
  cardDiscounts
    .of(businessId, branchId)
    .load()
    .catch(() => CARD_DISCOUNTS);

export const savePosDiscountConfiguration = (
  businessId: string,
  branchId: string,
  type: DiscountCard,
  configuration: PosDiscountConfiguration,
): Promise<PosDiscountConfigurations> =>
  cardDiscounts.of(businessId, branchId).update((current) => ({ ...current, [type]: configuration }));
