import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/types';
import { transferMessage } from './transferMessage';

test('a transfer in a chat says what was asked for, sent and received, and what became of it', () => {
  const line = { id: 'rice', name: 'Rice', unit: 'kg', requestedQuantity: 10, sentQuantity: 8 };
  const at = '2026-12-23T01:00:00Z';
  const transfer = {
    id: 'ref-1',
    kind: 'transfer',
    sourceBranchName: 'Poblacion',
    targetBranchId: 'market',
    targetBranchName: 'Market',
    createdAt: at,
    dispatchedAt: at,
    receivedAt: at,
    items: [line],
    received: { rice: { quantity: 7.5, productId: 'rice' } },
    notes: ' For the fiesta ',
    resolution: 'pull_out',
    resolutionComment: 'Wet',
  } as unknown as InventoryTransfer;
  expect(transferMessage(transfer, (text) => text).split('\n')).toEqual([
    'STOCK TRANSFER · Pulled Out',
    'Poblacion → Market',
    'Reference: ref-1',
    'Created: Dec 23, 2026, 9:00 AM',
    '',
    'Rice: requested 10 · sent 8 · actual 7.5 kg',
    '',
    'Notes: For the fiesta',
    'Resolution: pull out — Wet',
  ]);
});
