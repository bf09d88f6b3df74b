import { businessModuleStateStore } from '@/apps/korvel/offline/sync/businessModuleStateStore';
import type { ModuleSyncChange } from './moduleSyncRecords';
import { documentsAdapter, loyaltyAdapter, purchasingAdapter } from './projectionAdapters';

jest.mock('@/platform/supabase', () => ({ supabase: null }));

const scope = { businessId: 'shop', branchId: 'main' };
const change = (table: string, changes: Partial<ModuleSyncChange> = {}): ModuleSyncChange => ({
  version: 1,
  module: 'shared',
  dataset: 'purchasing',
  table,
  entityId: 'cloud-1',
  record: { id: 'cloud-1', status: 'paid', supplier_id: 's1', name: 'Rice', paid_at: '2026-03-02' },
  operation: 'UPDATE',
  changedAt: '2026-03-02T08:00:00.000Z',
  ...changes,
});
const stored = async (module: string, dataset: string, table: string) =>
  (await businessModuleStateStore.page({ ...scope, module, dataset, table })).rows;

test('only those loyalty records are refreshed that changed', async () => {
  const done: string[] = [];
  const did = (name: string) => async () => void done.push(name);
  const loyalty = loyaltyAdapter({
    refreshPrograms: did('programs'),
    refreshPortal: did('portal'),
    refreshRewards: did('rewards'),
    refreshClaims: did('claims'),
    pullMembershipChanges: did('memberships'),
  });
  const batch = { ...scope, module: 'retail' as const };
  await loyalty.applyChanges({ ...batch, changes: [change('korvel_customer_registration_portals')] });
  expect(done).toEqual(['portal']);
  await loyalty.bootstrap?.(batch);
  expect(done.slice(1)).toEqual(['programs', 'portal', 'rewards', 'claims', 'memberships']);
});

test('purchase orders go to their service, other purchasing records are paged; agri-vet keeps its own orders', async () => {
  const received: string[] = [];
  const adapter = purchasingAdapter({
    applyProjectedChanges: async (changes) => void received.push(...changes.map(({ table }) => table)),
    reload: async () => {},
  });
  const changes = [
    change('korvel_purchase_orders'),
    change('korvel_payments', { localId: 'pay-1' }),
    change('korvel_suppliers'),
  ];
  for (const module of ['retail', 'duvozoz'] as const)
    await adapter.applyChanges({ ...scope, module, changes });
  expect(received).toEqual(['korvel_purchase_orders', 'korvel_suppliers']);
  expect(await stored('retail', 'purchasing', 'korvel_payments')).toMatchObject([
    {
      entityId: 'pay-1',
      sortAt: '2026-03-02',
      groupId: 's1',
      kind: 'korvel_payments',
      status: 'paid',
      searchText: 'rice  ',
    },
  ]);
  await adapter.applyChanges({
    ...scope,
    module: 'retail',
    changes: [change('korvel_payments', { localId: 'pay-1', operation: 'DELETE' })],
  });
  expect(await stored('retail', 'purchasing', 'korvel_payments')).toEqual([]);
  const incomplete = [change('korvel_payments'), change('korvel_payments', { record: undefined })];
  await expect(adapter.applyChanges({ ...scope, module: 'retail', changes: incomplete })).rejects.toThrow(
    'purchasing_projection_missing:korvel_payments:cloud-1',
  );
  expect(await stored('retail', 'purchasing', 'korvel_payments')).toEqual([]);
});

test('a generated document is found by its number, its customer and its file', async () => {
  const record = {
    document_number: 'Q-7',
    customer_name: 'Mang Ben',
    filename: 'q7.pdf',
    document_date: '2026-03-01',
  };
  await documentsAdapter(async () => {}).applyChanges({
    ...scope,
    module: 'duvozoz',
    changes: [change('plenbo_generated_documents', { record })],
  });
  expect(await stored('duvozoz', 'documents', 'plenbo_generated_documents')).toMatchObject([
    { status: 'generated', sortAt: '2026-03-01', searchText: 'q-7 mang ben q7.pdf' },
  ]);
});
