import { useEffect, useEffectEvent } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isMemberOf } from '@/apps/korvel/services/customers/membershipOf';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { memberDiscountOf } from '@/apps/korvel/services/pos/discounts/discountChoice';
import { memberDiscountPolicyService } from '@/apps/korvel/services/pos/discounts/memberDiscountPolicyService';

interface MemberDiscountOptions {
  cart: PosCart;
  scope: BranchScope;
  customerId?: string;
  /** An amount alone was agreed on: nothing comes off it. */
  isAmount?: boolean;
}

/** Tells the cart what its customer gets as a member, wherever they are chosen. Answers whether they are one. */
export function useMemberDiscount({ cart, scope, customerId, isAmount }: MemberDiscountOptions) {
  const { businessId, branchId } = scope;
  const { value: known } = useLoaded({
    of: customerId && { businessId, branchId, customerId },
    domains: ['loyalty', 'settings'],
    async load() {
      const [isMember, policy] = await Promise.all([
        isMemberOf(scope, customerId ?? ''),
        memberDiscountPolicyService.get(businessId, branchId),
      ]);
      return { isMember, memberDiscount: isMember ? memberDiscountOf(policy) : undefined };
    },
  });
  const tellCart = useEffectEvent(() => {
    if (known && customerId && !isAmount) {
      cart.learnOfCustomer(customerId, { memberDiscount: known.memberDiscount });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cart hears it again when it has changed
  useEffect(() => tellCart(), [known, isAmount]);
  return known?.isMember;
}
