import { useState } from 'react';
import { useOwnerPinGate } from '@/apps/korvel/components/settings/useOwnerPinGate';
import { discountAmountOf } from '@/apps/korvel/offline/pos/cartTotals';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { subtotalOf } from '@/apps/korvel/offline/sales/transactionTotals';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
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

/**
 * Answers what an order for another day had off when it was taken. The owner was asked then: whoever hands it over on Sunday gives
 * nothing of their own.
 */
function orderedWith(view: PosCartView): GivenDiscount | undefined {
  const { takenUp, activeAdvanceOrderId, discount, additionalCharges = [] } = view;
  if (!activeAdvanceOrderId || !takenUp?.lines) return undefined;
  const { lines: cart, details, seen } = takenUp;
  const subtotal = subtotalOf(cart);
  const isSame = sameRecord(details.discount ?? null, discount ?? null);
  return discountIn({
    ...{ cart, subtotal, customerPriceTier: view.customerPriceTier },
    discountTotal: isSame ? discountAmountOf(discount, subtotal) : 0,
    additionalCharges: additionalCharges.filter(({ id }) => seen.includes(id)),
  });
}

/** A large discount is the owner's to give, whether it is taken off the whole sale, off its items or off their prices. */
export function useDiscountGate(
  place: BranchScope,
  cart: PosCart,
  /** A large discount that the cart begins with was allowed when it was given: an order is only changed. */
  { isGiven = false } = {},
) {
  const { requireOwnerPin, approveVoid, pinPromptElement } = useOwnerPinGate({
    ...place,
    relatedRoute: '/korvel/pos',
  });
  /** By the sales that they were allowed for. */
  const [allowed] = useState(() => {
    const atFirst = cart.view();
    return new Map(isGiven ? [[atFirst.activeDraftId, discountIn(atFirst)]] : []);
  });

  /** `of`: another bill that is paid along with this one. */
  async function allowDiscount(of = cart, share?: number): Promise<boolean> {
    const view = of.view();
    const now = discountIn(view, share);
    const policy = await getDiscountPolicy();
    if (!policy.requireOwnerPin || !exceedsThreshold(policy, now.percent, now.pesos)) return true;
    const before = allowed.get(view.activeDraftId) ?? orderedWith(view);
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

  return { allowDiscount, requireOwnerPin, approveVoid, pinPromptElement };
}
