import type { Customer, CustomerAddress } from '@/apps/korvel/offline/customers/records';
import type { ServingDetails } from '@/apps/korvel/offline/pos/records';

export const addressLineOf = ({ addressLine, city, province, postalCode }: CustomerAddress) =>
  [addressLine, city, province, postalCode].filter(Boolean).join(', ');

type Place = Pick<ServingDetails, 'deliveryAddress' | 'deliveryContact'>;

function placeOf({ phone, address, addresses = [] }: Customer): Place {
  const door = addresses.find(({ type }) => type === 'delivery') ?? (address ? undefined : addresses[0]);
  return { deliveryAddress: door ? addressLineOf(door) : address, deliveryContact: phone };
}

/** To the customer's own door, unless somebody has typed another; never to that of who was chosen before. */
export function deliveryTo(sale: Place, next?: Customer, last?: Customer): Place {
  const theirs = next ? placeOf(next) : {};
  const before = last ? placeOf(last) : {};
  const keep = (field: keyof Place) =>
    sale[field]?.trim() && sale[field] !== before[field] ? sale[field] : theirs[field];
  return { deliveryAddress: keep('deliveryAddress'), deliveryContact: keep('deliveryContact') };
}
