import { useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { deliveryTo } from '@/apps/korvel/services/customers/deliveryPlace';
import type { PosCart, PosCartView } from '@/apps/korvel/services/pos/cart/posCart';

/** The customer of the cart, with what is on file; a parked or kept sale knows only who it was. */
export function useSaleCustomer(cart: PosCart, { customerId, customerName = '' }: PosCartView) {
  const [chosen, setChosen] = useState<Customer>();
  const isChosen = chosen?.id === customerId;
  const { value: onFile } = useLoaded({
    of: customerId && !isChosen ? customerId : undefined,
    domains: ['customers'],
    load: () => customerService.getCustomer(customerId ?? ''),
  });
  const customer = customerId
    ? ((isChosen ? chosen : onFile) ?? ({ id: customerId, customerName } as Customer))
    : undefined;
  return {
    customer,
    attach(next: Customer | undefined) {
      setChosen(next);
      const sale = cart.view();
      if (sale.orderType === 'delivery') cart.setServing(deliveryTo(sale, next, customer));
      if (next) cart.attachCustomer(next.id, next.customerName, next.priceTier);
      else cart.detachCustomer();
      // A member's discount goes with them: they may have been chosen by mistake.
      if (sale.discount?.type === 'member' && next?.id !== sale.customerId) cart.setDiscount(undefined);
    },
  };
}
