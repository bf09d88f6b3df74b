import type { Customer, CustomerAddress } from '@/apps/korvel/offline/customers/types';
import type { ServingDetails } from '@/apps/korvel/offline/pos/types';

export const addressLineOf = ({ addressLine, city, province, postalCode }: CustomerAddress) =>
  [addressLine, city, province, postalCode].filter(Boolean).join(', ');

export type DeliveryPlace = Pick<ServingDetails, 'deliveryAddress' | 'deliveryContact'>;

/** The customer's own door and phone. */
export function deliveryPlaceOf({
  phone,
  address,
  addresses = [],
}: Pick<Customer, 'phone' | 'address' | 'addresses'>): DeliveryPlace {
  const door = addresses.find(({ type }) => type === 'delivery') ?? (address ? undefined : addresses[0]);
  return { deliveryAddress: door ? addressLineOf(door) : address, deliveryContact: phone };
}
