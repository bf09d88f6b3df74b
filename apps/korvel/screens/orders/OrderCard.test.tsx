import { screen } from '@testing-library/react-native';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { rowOfSale } from '@/apps/korvel/services/orders/rows/orderRow';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { OrderCard } from './OrderCard';
import type { RowActs } from './useRowActs';

test.each([
  ['a party’s down payment', { cateringBookingId: 'fiesta' }, false],
  ['a cake that was paid', { advanceOrderId: 'cake' }, true],
])('the kitchen has its word on %s: %j, %s', async (_, order, isCooked) => {
  const sale = { id: 'sale', total: 500, status: 'completed', createdAt: '2026-12-28T02:00:00Z', ...order };
  const nothing = () => undefined;
  await openScreen(
    <OrderCard
      row={rowOfSale({ ...sale, items: [] } as unknown as SaleTransaction)}
      vertical="resto"
      isOpen={false}
      mayVoid={false}
      acts={{} as RowActs}
      isSelected={false}
      onSelect={nothing}
      onShow={nothing}
      onToggle={nothing}
    />,
    { vertical: 'resto' },
  );
  expect(screen.queryAllByText('Not sent')).toHaveLength(isCooked ? 1 : 0);
});
