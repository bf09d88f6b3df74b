import { useState } from 'react';
import { useOwnerPinGate } from '@/apps/korvel/components/settings/useOwnerPinGate';
import { discountAmountOf } from '@/apps/korvel/offline/pos/cartTotals';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { subtotalOf } from '@/apps/korvel/offline/sales/transactionTotals';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { chargesOfCart } from '@/apps/korvel/services/pos/cart/checkoutCharges';
import { markedDownIn } from '@/apps/korvel/services/pos/cart/linePricing';
import type { PosCart, PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import {
  exceedsThreshold,
  type GivenDiscount,
  getDiscountPolicy,
  isCovered,
} from '@/apps/korvel/services/pos/discounts/largeDiscountPolicy';
import { approveByPin } from '@/apps/korvel/services/settings/approveByPin';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';

/**
 * Answers all that is taken off the usual prices of a cart. `share`: what the guest eats whom the discount is for. All of a tenth is
 * little of a table's bill, ten times over.
 */
function discountIn(
  view: Pick<
    PosCartView,
    'subtotal' | 'discount' | 'discountTotal' | 'additionalCharges' | 'customerPriceTier'
  > & { cart: readonly CartLine[] },
  share?: number,
): GivenDiscount {
  const { subtotal, discount, discountTotal, additionalCharges = [], cart: lines } = view;
  // Rewards are earned and deposits were paid: neither is given by the cashier.
  const ofItems = additionalCharges
    .filter(({ claimCode, isDeposit }) => !claimCode && !isDeposit)
    .reduce((sum, { amount }) => sum - Math.min(0, amount), 0);
  const ofPrices = markedDownIn(lines, view);
  const pesos = roundMoney(discountTotal + ofItems + ofPrices);
  const usual = subtotal + ofPrices;
  const percent = usual > 0 ? (pesos / usual) * 100 : 0;
  const isOfShare = share !== undefined && share > 0 && discount?.type === 'manual';
  return { pesos, percent: isOfShare ? Math.max(percent, (discountTotal / share) * 100) : percent };
}

/** Answers what an order had off when the cart took it up, whatever was changed in the cart since. */
function takenUpWith(view: PosCartView): GivenDiscount | undefined {
  const { takenUp, additionalCharges = [] } = view;
  if (!takenUp?.lines) return undefined;
  const { lines: cart, seen } = takenUp;
  const { discount, customerPriceTier }: Pick<PosCartView, 'discount' | 'customerPriceTier'> =
    takenUp.details;
  const subtotal = subtotalOf(cart);
  return discountIn({
    ...{ cart, subtotal, customerPriceTier, discount },
    discountTotal: discountAmountOf(discount, subtotal),
    // Half off one cake is more by now where there are ten.
    additionalCharges: chargesOfCart(
      additionalCharges.filter(({ id }) => seen.includes(id)),
      cart,
    ),
  });
}

/** A large discount is the owner's to give, whether it is taken off the whole sale, off its items or off their prices. */
export function useDiscountGate(place: BranchScope, cart: PosCart) {
  const { requireOwnerPin, approveVoid, pinPromptElement } = useOwnerPinGate({
    ...place,
    relatedRoute: '/korvel/pos',
  });
  /** By the sales that they were allowed for. */
  const [allowed] = useState(() => new Map<string | undefined, GivenDiscount>());

  async function allow(view: PosCartView, isChange: boolean, share?: number): Promise<boolean> {
    const now = discountIn(view, share);
    const policy = await getDiscountPolicy();
    if (!policy.requireOwnerPin || !exceedsThreshold(policy, now.percent, now.pesos)) return true;
    const before = allowed.get(view.activeDraftId) ?? (isChange ? takenUpWith(view) : undefined);
    if (before && isCovered(policy, before, now)) return true;
    const isAllowed = await requireOwnerPin('discounts', {
      detail: fillText('Discount of {amount}', { amount: formatPeso(now.pesos) }),
    });
    if (isAllowed) {
      allowed.set(view.activeDraftId, now);
      void approveByPin(place, `discount ${view.activeSettlementIdempotencyKey}`);
    }
    return isAllowed;
  }

  /**
   * For whoever is paid. The owner was asked when an order for another day was taken, and whenever it was changed: whoever hands it over
   * on Sunday gives nothing of their own. `of`: another bill that is paid along with this one.
   */
  const allowDiscount = (of = cart, share?: number) => {
    const view = of.view();
    return allow(view, view.activeAdvanceOrderId !== undefined, share);
  };

  /** For an order that is only changed: asks about no more than it had off before. */
  const allowChange = () => allow(cart.view(), true);

  return { allowDiscount, allowChange, requireOwnerPin, approveVoid, pinPromptElement };
}
