import { fireEvent, screen } from '@testing-library/react-native';
import { View } from 'react-native';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { suggestedLine } from '@/apps/korvel/services/purchasing/draftLines';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { DraftLineCard } from './DraftLineCard';

test('goods are ordered in what they are counted or packed in, and a box is offered once', async () => {
  const tuna = { id: 'tuna', productId: 'tuna', name: 'Tuna', unit: 'can', lowStockThreshold: 10 };
  const row = { ...tuna, currentStock: 0, purchasePackName: 'Box', purchasePackQuantity: 24 };
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  const rest = { number: 1, isMeasured: false, mayReserve: false, onChange: jest.fn(), onRemove: jest.fn() };
  const line = suggestedLine(row as InventoryRow);
  await openScreen(<DraftLineCard branch={branch} line={line} {...rest} />, {
    path: '/korvel/purchase-orders',
  });
  jest.spyOn(View.prototype, 'measureInWindow').mockImplementation((tell) => tell(10, 100, 300, 40));
  fireEvent.press(screen.getByLabelText('Unit'));
  expect(screen.getAllByRole('radio', { name: /^(box|can)$/i })).toHaveLength(2);
  fireEvent.press(screen.getByRole('radio', { name: 'can' }));
  expect(rest.onChange).toHaveBeenCalledWith({ unit: 'can', packQuantity: '', unitCost: '' });
});
