import { screen, waitFor } from '@testing-library/react-native';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import KorvelInventoryRoute from '@/apps/korvel/routes/korvel/inventory';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { stockNotices } from '@/apps/korvel/services/inventory/stockNotices';
import { openScreen } from '@/apps/korvel/testing/openScreen';

const branch = { businessId: 'test-business', branchId: 'test-branch' };

test.each(['retail', 'resto', 'clinic'] as const)(
  'in a %s, the notice of goods that broke opens those goods',
  async (vertical) => {
    const goods = { categoryId: '', unit: 'pcs', sellingPrice: 25, costPrice: 18 };
    const { id: productId } = await createProduct({ ...branch, ...goods, name: 'Soap' });
    await recordStock([{ ...branch, productId, type: 'damaged', quantityDelta: -3, sourceId: 'hand' }]);
    const [notice] = await stockNotices.list(branch, {} as never);
    await openScreen(<KorvelInventoryRoute />, { path: notice?.relatedRoute ?? '', vertical });
    await waitFor(() => screen.getByText('Edit product'));
  },
);
