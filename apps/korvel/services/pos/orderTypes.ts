import type { OrderType, ServingDetails } from '@/apps/korvel/offline/pos/types';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';

export const isFoodService = (vertical: BusinessVerticalId): boolean =>
  editionOf(vertical).food !== undefined;

/** How a sale can reach its customer here, the usual way first. */
export function orderTypesOf(vertical: BusinessVerticalId): Array<{ id: OrderType; label: string }> {
  if (isFoodService(vertical)) {
    return [
      { id: 'dine_in', label: 'Dine-in' },
      { id: 'take_out', label: 'Take-out' },
      { id: 'delivery', label: 'Delivery' },
    ];
  }
  const { here, away } = editionOf(vertical).handover ?? { here: 'Pickup', away: 'Delivery' };
  return [
    { id: 'take_out', label: here },
    { id: 'delivery', label: away },
  ];
}

/** Nobody sits down in a shop: what the cart calls dining there is carried home. */
export const orderTypeIn = (vertical: BusinessVerticalId, type: OrderType): OrderType =>
  type === 'dine_in' && !isFoodService(vertical) ? 'take_out' : type;

/** How a sale reached its customer, where it is worth a word: whatever a shop sells is carried home. */
export const toldOrderType = (vertical: BusinessVerticalId, type?: OrderType): OrderType | undefined =>
  type === 'take_out' && !isFoodService(vertical) ? undefined : type;

export const lacksDeliveryPlace = (type: OrderType, { deliveryAddress, deliveryContact }: ServingDetails) =>
  type === 'delivery' && !(deliveryAddress?.trim() && deliveryContact?.trim());

/** The word by which this trade calls whom it serves. */
export const customerNameIn = (vertical: BusinessVerticalId): string =>
  editionOf(vertical).people?.one ?? 'Customer';
