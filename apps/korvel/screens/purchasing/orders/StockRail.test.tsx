import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { suppliers } from '@/apps/korvel/offline/purchasing/supplierRecords';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { plainRecordService } from '@/apps/korvel/services/records/plainRecordService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { StockRail } from './StockRail';

test('what has run out is ordered, and not what nobody has counted, or somebody else has ordered', async () => {
  const onOrder = jest.fn();
  const scope = { businessId: 'test-business', branchId: 'test-branch' };
  await openScreen(<StockRail scope={scope} onOrder={onOrder} />, { path: '/korvel/purchase-orders' });
  await act(async () => {
    const supplierId = (await plainRecordService.save(suppliers, scope, { name: 'Depot', status: 'active' }))
      .id;
    for (const name of ['Asukal', 'Suka', 'Toyo']) {
      const goods = { ...scope, name, categoryId: '', unit: 'pcs', sellingPrice: 10 };
      const { id: productId } = await createProduct(goods);
      if (name === 'Asukal') continue;
      for (const [sourceId, quantityDelta] of [
        ['opening', 5],
        ['thrown away', -5],
      ] as const) {
        await recordStock([{ ...scope, productId, type: 'adjustment', quantityDelta, sourceId }]);
      }
      if (name === 'Suka') continue;
      const packs = { orderedQty: 2, unit: 'box', purchasePackQuantity: 12, unitCost: 240 };
      const items = [{ productId, productName: name, ...packs }];
      await purchaseOrderService.createDraft({ supplierId, items });
    }
  });
  await waitFor(() => screen.getByText('Out of stock'));
  await act(async () => fireEvent.press(screen.getByText('Out of stock')));
  await waitFor(() => screen.getByText('Stock 0 · Ordered: 24'));
  await act(async () => fireEvent.press(screen.getByText('Order 1')));
  expect(onOrder.mock.calls).toEqual([[[expect.objectContaining({ name: 'Suka' })]]]);

  // They may fill the shelf: whoever wants more says so.
  await act(async () => fireEvent.press(screen.getByText('Not counted yet')));
  await waitFor(() => screen.getByText('Asukal'));
  screen.getByText('Order 0');
});
