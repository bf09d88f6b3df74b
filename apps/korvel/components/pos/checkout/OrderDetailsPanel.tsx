import type { Ref } from 'react';
import type { TypedProject } from '@/apps/korvel/components/hardware/ProjectPickerSection';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import type { OrderType } from '@/apps/korvel/offline/pos/types';
import { DELIVERY_FEE } from '@/apps/korvel/offline/sales/transactionTotals';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { isFoodService, orderTypeIn, orderTypesOf } from '@/apps/korvel/services/pos/orderTypes';
import { readAmount } from '@/platform/values/money';
import { SideBySide } from '@/ui/forms/SideBySide';
import { TextField } from '@/ui/forms/TextField';
import { NumberField } from './NumberField';
import { PaymentSelectorShell } from './PaymentSelectorShell';
import { SaleProject } from './SaleProject';
import { TableNumbers } from './TableNumbers';

const DELIVERY_TIMES = ['ASAP (30–45 mins)', 'Scheduled'].map((time) => ({ id: time, label: time }));

interface OrderDetailsPanelProps {
  scope: BranchScope;
  cart: PosCart;
  vertical: BusinessVerticalId;
  /** The panel was opened to name the table. */
  asksTable?: boolean;
  /** For a form that is saved with what was typed. */
  typedProject?: Ref<TypedProject>;
}

function placeholderOf(vertical: BusinessVerticalId): string {
  if (isFoodService(vertical)) return 'e.g. No onions, spicy level';
  return editionOf(vertical).whose?.hint ?? 'For the receipt';
}

/** How the sale reaches its customer: at which table, or at whose door. */
export function OrderDetailsPanel({
  scope,
  cart,
  vertical,
  asksTable,
  typedProject,
}: OrderDetailsPanelProps) {
  const { setServing } = cart;
  const view = usePosLocalState(cart);
  const { additionalCharges = [] } = view;
  const type = orderTypeIn(vertical, view.orderType);
  const fee = additionalCharges.find(({ id }) => id === DELIVERY_FEE);
  const isKitchen = isFoodService(vertical);
  const setFee = (amount: number) =>
    amount > 0
      ? cart.setCharge({ id: DELIVERY_FEE, label: 'Delivery fee', amount, receiptVisibility: 'line_item' })
      : cart.dropCharge(DELIVERY_FEE);
  function choose(next: OrderType) {
    cart.selectOrderType(next);
    if (next !== 'delivery' && fee) setFee(0);
  }
  return (
    <>
      <PaymentSelectorShell
        methods={orderTypesOf(vertical)}
        selected={type}
        onSelect={(id) => choose(id as OrderType)}
      />
      {type === 'delivery' ? (
        <>
          <TextField
            label="Delivery Address"
            required
            placeholder="Street, barangay, city"
            value={view.deliveryAddress ?? ''}
            onChangeText={(deliveryAddress) => setServing({ deliveryAddress })}
          />
          <SideBySide>
            <TextField
              label="Contact Number"
              required
              inputMode="tel"
              value={view.deliveryContact ?? ''}
              onChangeText={(deliveryContact) => setServing({ deliveryContact })}
            />
            <NumberField
              label="Delivery Fee"
              placeholder="0.00"
              value={fee?.amount}
              read={readAmount}
              onChange={setFee}
            />
          </SideBySide>
          <PaymentSelectorShell
            methods={DELIVERY_TIMES}
            selected={view.deliveryTime ?? ''}
            onSelect={(deliveryTime) => setServing({ deliveryTime })}
          />
          <TextField
            label="Delivery Instructions"
            placeholder="Gate code, landmark, leave at the door"
            maxLength={160}
            value={view.deliveryInstructions ?? ''}
            onChangeText={(deliveryInstructions) => setServing({ deliveryInstructions })}
          />
        </>
      ) : isKitchen ? (
        <>
          {asksTable && type === 'dine_in' ? (
            <TableNumbers
              scope={scope}
              selected={view.tableLabel}
              onSelect={(tableLabel) => setServing({ tableLabel })}
            />
          ) : null}
          <SideBySide>
            <TextField
              label="Table / Counter"
              placeholder={type === 'dine_in' ? 'Table 7' : 'Take-out counter'}
              maxLength={80}
              value={view.tableLabel ?? ''}
              onChangeText={(tableLabel) => setServing({ tableLabel: tableLabel || undefined })}
            />
            <NumberField
              label="Guests"
              value={view.guestCount}
              read={(text) => Math.min(999, Math.floor(readAmount(text)))}
              onChange={(guestCount) => setServing({ guestCount: guestCount || undefined })}
            />
          </SideBySide>
        </>
      ) : null}
      <SaleProject cart={cart} scope={scope} vertical={vertical} typedIn={typedProject} />
      <TextField
        label={isKitchen ? 'Kitchen Note' : 'Order note'}
        placeholder={placeholderOf(vertical)}
        maxLength={280}
        value={view.cartNote ?? ''}
        onChangeText={(note) => cart.setCartNote(note || undefined)}
      />
    </>
  );
}
