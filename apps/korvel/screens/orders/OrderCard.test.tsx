import { screen } from '@testing-library/react-native';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { rowOfSale } from '@/apps/korvel/services/orders/rows/orderRow';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { OrderCard } from './OrderCard';
import type { RowActs } from './useRowActs';

const nothing = () => undefined;
const paid = { id: 'sale', total: 500, status: 'completed', createdAt: '2026-12-28T02:00:00Z' };
const openCard = (sale: object, vertical: 'resto' | 'retail') =>
  openScreen(
    <OrderCard
      row={rowOfSale({ ...sale, items: [] } as unknown as SaleTransaction)}
      vertical={vertical}
      isOpen={false}
      mayVoid={false}
      acts={{} as RowActs}
      isSelected={false}
      onSelect={nothing}
      onShow={nothing}
      onToggle={nothing}
    />,
    { vertical },
  );

test.each([
  ['a party’s down payment', { cateringBookingId: 'fiesta' }, false],
  ['a cake that was paid', { advanceOrderId: 'cake' }, true],
])('the kitchen has its word on %s: %j, %s', async (_, order, isCooked) => {
  await openCard({ ...paid, ...order }, 'resto');
  expect(screen.queryAllByText('Not sent')).toHaveLength(isCooked ? 1 : 0);
});

test('on a small phone a sale has the end of its receipt’s number, and room for others below it', async () => {
  const receiptNumber = 'RCP-20261228-LOOK01-0059';
  await openCard({ ...paid, receiptNumber, projectName: 'Roof' }, 'retail');
  screen.getByText('0 items · Roof · #0059');
});
