import type { Customer } from '@/apps/korvel/offline/customers/records';
import { deliveryTo } from './deliveryPlace';

const of = (customerName: string, more: Partial<Customer>): Customer => ({
  id: customerName,
  businessId: 'b',
  customerName,
  ...more,
});
const createdAt = '2026-12-01T00:00:00.000Z';
const nestor = of('Nestor', {
  phone: '0917 123 4567',
  address: 'His office',
  addresses: [{ id: 'site', type: 'delivery', addressLine: 'Lot 4', city: 'Malolos', createdAt }],
});
const luz = of('Luz', { address: 'Her house' });

test.each([
  ['who is known', {}, nestor, undefined, ['Lot 4, Malolos', '0917 123 4567']],
  ['the next one, not to whose sale it was', deliveryTo({}, nestor), luz, nestor, ['Her house', undefined]],
  ['what was typed', { deliveryAddress: 'Lot 9' }, luz, nestor, ['Lot 9', undefined]],
  ['nobody in particular', deliveryTo({}, nestor), undefined, nestor, [undefined, undefined]],
])('a delivery goes to %s', (_whom, sale, next, last, expected) => {
  const { deliveryAddress, deliveryContact } = deliveryTo(sale, next, last);
  expect([deliveryAddress, deliveryContact]).toEqual(expected);
});
