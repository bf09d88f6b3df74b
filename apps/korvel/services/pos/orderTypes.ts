import type { OrderType, ServingDetails } from '@/apps/korvel/offline/pos/records';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

export const isFoodService = (vertical: BusinessVerticalId): boolean =>
  vertical === 'cafe' || vertical === 'resto';

/** How a sale can reach its customer here, the usual way first. */
export function orderTypesOf(vertical: BusinessVerticalId): Array<{ id: OrderType; label: string }> {
  const delivery = { id: 'delivery', label: 'Delivery' } as const;
  if (vertical === 'hardware') return [{ id: 'take_out', label: 'Pickup' }, delivery];
  const takeOut = { id: 'take_out', label: 'Take-out' } as const;
  return isFoodService(vertical)
    ? [{ id: 'dine_in', label: 'Dine-in' }, takeOut, delivery]
    : [takeOut, delivery];
}

/** Nobody sits down in a shop: what the cart calls dining there is carried home. */
export const orderTypeIn = (vertical: BusinessVerticalId, type: OrderType): OrderType =>
  type === 'dine_in' && !isFoodService(vertical) ? 'take_out' : type;

export const lacksDeliveryPlace = (type: OrderType, { deliveryAddress, deliveryContact }: ServingDetails) =>
  type === 'delivery' && !(deliveryAddress?.trim() && deliveryContact?.trim());

/** What this trade calls whom it serves. */
export const customerNameIn = (vertical: BusinessVerticalId): string => {
  const names: Partial<Record<BusinessVerticalId, string>> = {
    clinic: 'Patient',
    resto: 'Guest',
    fitness: 'Member',
    salon: 'Client',
  };
  return names[vertical] ?? 'Customer';
};
