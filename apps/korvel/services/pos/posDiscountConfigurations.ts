import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { isFoodService } from './orderTypes';

export type DiscountCard = 'senior' | 'pwd';

/** What holders of a card get in this branch. */
export interface PosDiscountConfiguration {
  name: string;
  /** 0 to 100. */
  percentage: number;
  minimumSubtotal: number;
}

export type PosDiscountConfigurations = Record<DiscountCard, PosDiscountConfiguration>;

/** Until a branch has its own. Meals and drinks are a fifth cheaper for them by law. */
function usual(vertical: BusinessVerticalId): PosDiscountConfigurations {
  const percentage = isFoodService(vertical) ? 20 : 10;
  return {
    senior: { name: 'Senior', percentage, minimumSubtotal: 0 },
    pwd: { name: 'PWD', percentage, minimumSubtotal: 0 },
  };
}

type Stored = Partial<Record<DiscountCard, Partial<PosDiscountConfiguration>>>;

function filled(known: Stored, vertical: BusinessVerticalId): PosDiscountConfigurations {
  const { senior, pwd } = usual(vertical);
  return { senior: { ...senior, ...known.senior }, pwd: { ...pwd, ...known.pwd } };
}

const PREFIX = 'korvel.pos-discounts.v1';

const stored = createJsonStoreFamily<Stored>({
  prefix: `${PREFIX}:`,
  keyOf: (businessId, branchId) => `${PREFIX}:${businessId}:${branchId}`,
  defaults: () => ({}),
  normalize: (value) => value as Stored,
});

/** At once; the defaults before the first load. */
export const peekPosDiscountConfigurations = (
  businessId: string,
  branchId: string,
  vertical: BusinessVerticalId = 'retail',
): PosDiscountConfigurations => filled(stored.of(businessId, branchId).peek() ?? {}, vertical);

export const loadPosDiscountConfigurations = (
  businessId: string,
  branchId: string,
  vertical: BusinessVerticalId = 'retail',
): Promise<PosDiscountConfigurations> =>
  stored
    .of(businessId, branchId)
    .load()
    .then(
      (known) => filled(known, vertical),
      () => usual(vertical),
    );

export const savePosDiscountConfiguration = (
  businessId: string,
  branchId: string,
  type: DiscountCard,
  configuration: PosDiscountConfiguration,
): Promise<unknown> =>
  stored.of(businessId, branchId).update((current) => ({ ...current, [type]: configuration }));
