import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';

export type DiscountCard = 'senior' | 'pwd';

/** What holders of a card get in this branch. */
export interface PosDiscountConfiguration {
  name: string;
  /** 0 to 100. */
  percentage: number;
  minimumSubtotal: number;
}

export type PosDiscountConfigurations = Record<DiscountCard, PosDiscountConfiguration>;

const DEFAULTS: PosDiscountConfigurations = {
  senior: { name: 'Senior', percentage: 10, minimumSubtotal: 0 },
  pwd: { name: 'PWD', percentage: 10, minimumSubtotal: 0 },
};

const PREFIX = 'korvel.pos-discounts.v1';

const stored = createJsonStoreFamily<PosDiscountConfigurations>({
  prefix: `${PREFIX}:`,
  keyOf: (businessId, branchId) => `${PREFIX}:${businessId}:${branchId}`,
  defaults: () => DEFAULTS,
  normalize(value) {
    const known = value as Partial<PosDiscountConfigurations>;
    return { senior: { ...DEFAULTS.senior, ...known.senior }, pwd: { ...DEFAULTS.pwd, ...known.pwd } };
  },
});

/** At once; the defaults before the first load. */
export const peekPosDiscountConfigurations = (
  businessId: string,
  branchId: string,
): PosDiscountConfigurations => stored.of(businessId, branchId).peek() ?? DEFAULTS;

export const loadPosDiscountConfigurations = (
  businessId: string,
  branchId: string,
): Promise<PosDiscountConfigurations> =>
  stored
    .of(businessId, branchId)
    .load()
    .catch(() => DEFAULTS);

export const savePosDiscountConfiguration = (
  businessId: string,
  branchId: string,
  type: DiscountCard,
  configuration: PosDiscountConfiguration,
): Promise<PosDiscountConfigurations> =>
  stored.of(businessId, branchId).update((current) => ({ ...current, [type]: configuration }));
