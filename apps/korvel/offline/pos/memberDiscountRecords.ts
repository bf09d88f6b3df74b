import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

/**
 * The discount that a branch gives members, and others to whom the cashier gives it. The newest holds: two
 * devices that were apart may each have made one.
 */
export interface MemberDiscountPolicy extends BusinessRecord {
  branchId: string;
  name: string;
  enabled: boolean;
  minimumSubtotal: number;
  /** In percent. */
  percentage: number;
}

export const memberDiscounts = declareRecords<MemberDiscountPolicy>({
  name: 'member_discounts',
  domains: ['settings'],
  survivesReset: true,
  access: {
    ...readers.loyalty,
    add: ['settings.manage'],
    change: ['settings.manage'],
    remove: ['settings.manage'],
  },
  cloud: {
    table: 'korvel_member_discount_policies',
    ...sameFields(['name', 'enabled', 'minimum_subtotal', 'percentage']),
  },
});
