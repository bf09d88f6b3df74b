import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { productCatalogRepository as catalog } from '@/apps/korvel/services/catalog/productCatalogRepository';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { StockRail } from './StockRail';

test('what has run out is ordered, and not what nobody has counted', async () => {
  const onOrder = jest.fn();
  const scope = { businessId: 'test-business', branchId: 'test-branch' };
  await openScreen(<StockRail scope={scope} onOrder={onOrder} />, { path: '/korvel/purchase-orders' });
  await act(async () => {
    for (const name of ['Asukal', 'Suka']) {
      const goods = { ...scope, name, categoryId: '', unit: 'pcs', sellingPrice: 10 };
      const { id: productId } = await catalog.createProduct(goods);
      if (name === 'Asukal') continue;
      for (const [sourceId, quantityDelta] of [
        ['opening', 5],
        ['thrown away', -5],
      ] as const) {
        await recordStock([{ ...scope, productId, type: 'adjustment', quantityDelta, sourceId }]);
      }
    }
  });
  await waitFor(() => screen.getByText('Out of stock'));
  await act(async () => fireEvent.press(screen.getByText('Out of stock')));
  await waitFor(() => screen.getByText('Asukal'));
  await act(async () => fireEvent.press(screen.getByText('Order 1')));
  expect(onOrder.mock.calls).toEqual([[[expect.objectContaining({ name: 'Suka' })]]]);
});
