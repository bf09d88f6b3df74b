import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

/** Says from where on a discount needs the owner's PIN. */
export interface LargeDiscountPolicy {
  mode: 'percent' | 'peso' | 'both';
  percentThreshold: number;
  pesoThreshold: number;
  requireOwnerPin: boolean;
}

/** A branch has one of them, under its own id: its tills ask by it, and the cloud looks by it at what a cashier has taken off. */
export const discountLimits = declareRecords<LargeDiscountPolicy & BusinessRecord & { branchId: string }>({
  name: 'discount_limits',
  domains: ['settings'],
  survivesReset: true,
  access: { ...readers.loyalty, add: ['settings.manage'], change: ['settings.manage'], remove: [] },
  cloud: {
    table: 'korvel_discount_limits',
    ...sameFields(['mode', 'percent_threshold', 'peso_threshold', 'require_owner_pin']),
  },
});
