import { useState } from 'react';
import { View } from 'react-native';
import { AdjustmentsPanel } from '@/apps/korvel/components/pos/checkout/AdjustmentsPanel';
import { CustomerPickerSection } from '@/apps/korvel/components/pos/checkout/CustomerPickerSection';
import { DiscountPanel } from '@/apps/korvel/components/pos/checkout/DiscountPanel';
import { PriceChips } from '@/apps/korvel/components/pos/checkout/SaleChips';
import { SaleProject } from '@/apps/korvel/components/pos/checkout/SaleProject';
import { SaleSums } from '@/apps/korvel/components/pos/SaleSums';
import { useMemberDiscount } from '@/apps/korvel/components/pos/useMemberDiscount';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { useSaleCustomer } from '@/apps/korvel/components/pos/useSaleCustomer';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { AdvanceOrderPanel } from '@/apps/korvel/screens/pos/orders/AdvanceOrderPanel';
import type { useCounterSale } from '@/apps/korvel/screens/pos/useCounterSale';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import type { AdvanceOrders } from './useAdvanceOrders';

interface AdvanceOrderSheetProps {
  cart: PosCart;
  scope: BranchScope;
  vertical: BusinessVerticalId;
  advance: AdvanceOrders;
  counter: ReturnType<typeof useCounterSale>;
  /** Whether what was taken off may stay, which the owner may have to say. */
  onDiscounted: () => Promise<boolean>;
  onPayDeposit: () => void;
  onClose: () => void;
}

/** The cart becomes an order for another day, or takes the place of one. */
export function AdvanceOrderSheet(props: AdvanceOrderSheetProps) {
  const { cart, scope, vertical, advance, counter, onPayDeposit, onClose } = props;
  const sale = usePosLocalState(cart);
  const { customer, attach } = useSaleCustomer(cart, sale);
  // A deposit is a part of what members pay.
  const isMember = useMemberDiscount({ cart, scope, customerId: sale.customerId });
  const [view, setView] = useState<'discount' | 'adjustments'>();
  async function leaveDiscounted() {
    if (await props.onDiscounted()) setView(undefined);
  }
  if (view === 'discount') {
    return (
      <DiscountPanel
        cart={cart}
        sale={sale}
        scope={scope}
        vertical={vertical}
        isMember={isMember}
        onLeave={leaveDiscounted}
      />
    );
  }
  if (view === 'adjustments') {
    return (
      <AdjustmentsPanel
        cart={sale.cart}
        charges={sale.additionalCharges ?? []}
        onAdd={cart.setCharge}
        onRemove={cart.dropCharge}
        onLeave={leaveDiscounted}
      />
    );
  }
  const isRevision = sale.activeAdvanceOrderId !== undefined;
  return (
    <AdvanceOrderPanel
      vertical={vertical}
      total={sale.due}
      schedule={advance.schedule}
      onEnter={advance.enter}
      hasCustomer={customer !== undefined}
      isRevision={isRevision}
      busy={counter.isCompleting}
      onReady={async (details) => {
        if (isRevision) {
          if ((await props.onDiscounted()) && (await advance.saveChange(details))) onClose();
          return;
        }
        advance.take(details);
        if (details.depositAmount > 0) onPayDeposit();
        else counter.complete({ payments: [], tendered: 0 });
      }}
      onClose={onClose}
      details={
        <>
          <SaleProject cart={cart} scope={scope} vertical={vertical} />
          <TextField
            label="Overall order note (optional)"
            maxLength={280}
            value={sale.cartNote ?? ''}
            onChangeText={(note) => cart.setCartNote(note || undefined)}
          />
          <View style={atoms.row}>
            <PriceChips cart={sale} disabled={counter.isCompleting} onOpen={setView} />
          </View>
          <SaleSums cart={sale} />
        </>
      }
    >
      {counter.error ? <UserFacingErrorCard {...counter.error} onDismiss={counter.dismissError} /> : null}
      <CustomerPickerSection selected={customer} total={sale.due} onSelect={attach} {...scope} />
    </AdvanceOrderPanel>
  );
}
