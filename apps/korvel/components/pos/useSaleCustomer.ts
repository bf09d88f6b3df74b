import { useEffect, useEffectEvent, useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { deliveryPlaceOf } from '@/apps/korvel/services/customers/deliveryPlace';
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
  const tellCart = useEffectEvent(() => {
    if (onFile) cart.learnOfCustomer(onFile.id, { place: deliveryPlaceOf(onFile) });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cart hears what was found, once
  useEffect(() => tellCart(), [onFile]);
  const customer = customerId
    ? ((isChosen ? chosen : onFile) ?? ({ id: customerId, customerName } as Customer))
    : undefined;
  return {
    customer,
    attach(next: Customer | undefined) {
      setChosen(next);
      cart.setCustomer(next);
    },
  };
}
