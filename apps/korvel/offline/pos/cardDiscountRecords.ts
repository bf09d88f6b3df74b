import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

export type DiscountCard = 'senior' | 'pwd';

/** The discount that holders of a card get in this branch. */
export interface PosDiscountConfiguration {
  name: string;
  /** 0 to 100. */
  percentage: number;
  minimumSubtotal: number;
}

/** One record a card: what a senior gets at one till is theirs at the next one, too. */
export const cardDiscounts = declareRecords<
  PosDiscountConfiguration & BusinessRecord & { branchId: string; card: DiscountCard }
>({
  name: 'card_discounts',
  domains: ['settings'],
  survivesReset: true,
  // Whoever sells sets it, with the card before them.
  access: { ...readers.loyalty, add: ['pos.use'], change: ['pos.use'], remove: [] },
  cloud: {
    table: 'korvel_card_discounts',
    ...sameFields(['card', 'name', 'percentage', 'minimum_subtotal']),
  },
});
