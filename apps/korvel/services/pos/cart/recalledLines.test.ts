import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { recalledLines } from './recalledLines';

const branch = { businessId: 'shop', branchId: 'main' };

test('a batch that is thrown away while it lies in a cart is told of there, and one that others have bought is not', async () => {
  const batches = ['recalled', 'sold out', 'there'];
  const details = {
    expiryDate: '2027-05-01',
    source: 'purchase' as const,
    receivedAt: '2026-01-01T00:00:00Z',
  };
  const moved = { ...branch, productId: 'syrup' };
  const lots = batches.map((lotId) => ({ lotId, quantityDelta: 2, details }));
  await recordStock([{ ...moved, type: 'purchase', quantityDelta: 6, lots }]);
  const lines = batches.map((batchId) => ({ productId: 'syrup', batchId }) as CartLine);
  expect(await recalledLines(branch, lines)).toEqual([]);
  const all = (lotId: string) => ({ quantityDelta: -2, lots: [{ lotId, quantityDelta: -2 }] });
  await recordStock([{ ...moved, type: 'sale', ...all('sold out') }]);
  await recordStock([{ ...moved, type: 'adjustment', ...all('recalled') }]);
  expect(await recalledLines(branch, lines)).toEqual([lines[0]]);
});
