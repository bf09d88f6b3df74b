import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { saveReceiptSettings } from '@/apps/korvel/services/settings/businessSettings';
import { buildTransferSlip } from './transferSlip';

const session: KorvelSession = { userId: 'nena', businessId: 'shop', branchId: 'main', role: 'owner' };
const transfer = {
  id: 'ref-1',
  businessId: 'shop',
  kind: 'transfer',
  sourceBranchName: 'Poblacion',
  targetBranchName: 'Market',
  createdAt: '2026-12-23T01:00:00Z',
  requestedByName: 'Ben',
  items: [],
} as unknown as InventoryTransfer;
const slip = () => buildTransferSlip(transfer, 'main', 'Transfer Slip', (text) => text);

test('a slip has the title, colour and signatories that its branch has chosen', async () => {
  await enterWorkplace(session);
  expect(await slip()).toMatchObject({
    heading: 'INVENTORY TRANSFER',
    signatories: [{ label: 'Requested by', name: 'Ben' }, { name: '' }, { name: '' }],
  });
  const signatories = [{ id: 'a', label: 'Checked <b>', name: 'Nena' }];
  await saveReceiptSettings({
    inventorySlipTitle: 'DELIVERY SLIP',
    inventorySlipPrimaryColor: '#0B7A43',
    inventorySlipSoftColor: 'red}',
    inventorySlipSignatories: signatories,
  });
  const { html, ...look } = await slip();
  // A text that is no colour would end the rule in which it stands.
  expect(look).toMatchObject({ heading: 'DELIVERY SLIP', primary: '#0B7A43', soft: '#F1EEFF', signatories });
  expect(html).toContain('Checked &lt;b&gt;');
});
