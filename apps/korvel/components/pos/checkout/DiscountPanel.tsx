import type { ReactNode } from 'react';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import type { PosCart, PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import {
  hasWholesalePrices,
  lacksAmount,
  lacksIdNumber,
} from '@/apps/korvel/services/pos/discounts/discountChoice';
import { memberDiscountPolicyService } from '@/apps/korvel/services/pos/discounts/memberDiscountPolicyService';
import { KitButton } from '@/ui/kit/KitButton';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { DiscountSection } from './DiscountSection';

interface DiscountPanelProps {
  cart: PosCart;
  sale: PosCartView;
  scope: BranchScope;
  vertical: BusinessVerticalId;
  /** The customer has a membership that holds today. */
  isMember?: boolean;
  /** Goes back, unless the owner has to allow the discount first and does not. */
  onLeave: () => unknown;
  children?: ReactNode;
}

/** Asks what is taken off the whole sale. */
export function DiscountPanel({
  cart,
  sale,
  scope,
  vertical,
  isMember,
  onLeave,
  children,
}: DiscountPanelProps) {
  const { businessId, branchId } = scope;
  const { discount } = sale;
  const lacksCard = lacksIdNumber(discount);
  const mayManage = useCan('settings.manage');
  function leave() {
    // Nobody pays with a discount that is half set: what members get without asking comes back.
    if (lacksCard || lacksAmount(discount)) cart.resetDiscount();
    onLeave();
  }
  const { value: policy, state } = useLoaded({
    of: { businessId, branchId },
    domains: ['settings'],
    load: () => memberDiscountPolicyService.get(businessId, branchId),
  });
  return (
    <PanelFrame
      title="Discount"
      onClose={leave}
      footer={<KitButton label="Done" disabled={lacksCard} onPress={leave} style={{ minHeight: 56 }} />}
    >
      {state === 'loading' ? (
        // What members get stands at the end, and pushes the discounts up as it comes.
        <LoadingSpinner />
      ) : (
        <DiscountSection
          discount={discount}
          discountTotal={sale.discountTotal}
          onChange={cart.setDiscount}
          memberEligible={isMember && policy?.enabled}
          wholesalePricingApplied={hasWholesalePrices(sale)}
          memberPolicy={policy}
          subtotal={sale.subtotal}
          guests={editionOf(vertical).food ? (sale.guestCount ?? 1) : undefined}
          onSaveMemberPolicy={
            mayManage ? (patch) => memberDiscountPolicyService.save(businessId, branchId, patch) : undefined
          }
        />
      )}
      {children}
    </PanelFrame>
  );
}
