import { beginSitting, endSitting } from '@/apps/korvel/offline/devices/sittings';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadModuleSyncCursor, saveModuleSyncCursor } from '@/apps/korvel/offline/sync/syncCursors';
import { registerFeatureSnapshotBuilder } from '@/apps/korvel/services/cloud/syncRegistry';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { featureMonitoringSnapshotService as monitoring } from './featureMonitoringSnapshotService';

let mockOnline = true;
let mockReconnect: (online: boolean) => void = () => {};
jest.mock('@/apps/korvel/services/cloud/connectivity', () => ({
  isDeviceOnline: async () => mockOnline,
  onConnectivityChange: (listener: typeof mockReconnect) => {
    mockReconnect = listener;
  },
}));

const mockUploads: string[][] = [];
let mockRefusal: Error | null = null;
let mockRows: object[] = [];
jest.mock('@/platform/cloud/storedAuthSession', () => ({
  readStoredAuthSession: async () => ({ user: { id: '33333333-3333-4333-8333-333333333333' } }),
  readStoredAuthUserId: async () => '33333333-3333-4333-8333-333333333333',
}));
jest.mock('@/platform/cloud/supabase', () => {
  const table = {
    select: () => table,
    eq: () => table,
    order: async () => ({ data: mockRows, error: null }),
  };
  return {
    supabase: {
      from: () => table,
      rpc: (_name: string, { p_features: features }: { p_features: Array<{ featureKey: string }> }) => ({
        async throwOnError() {
          if (mockRefusal) throw mockRefusal;
          mockUploads.push(features.map((feature) => feature.featureKey));
        },
      }),
    },
  };
});

const session: KorvelSession = {
  userId: '33333333-3333-4333-8333-333333333333',
  businessId: '11111111-1111-4111-8111-111111111111',
  branchId: '22222222-2222-4222-8222-222222222222',
  role: 'cashier',
};

let figures: Record<string, string> = {};
const feature = (key: 'bills' | 'timeline') =>
  registerFeatureSnapshotBuilder(key, async () => ({
    title: key,
    summary: '',
    kpis: [{ label: 'Count', value: figures[key] ?? '' }],
    rows: [{ id: key, title: key, subtitle: '', value: '', meta: '', status: '' }],
  }));
feature('bills');
feature('timeline');

beforeEach(() => {
  figures = { bills: '1', timeline: '1' };
  mockUploads.length = 0;
  mockRefusal = null;
  monitoring.start(session);
});
afterEach(() => monitoring.stop());

test('only features whose content changed are uploaded', async () => {
  await monitoring.publishNow();
  await monitoring.publishNow();
  figures.timeline = '2';
  await monitoring.publishNow();
  expect(mockUploads).toEqual([['bills', 'timeline'], ['timeline']]);
});

test('what changed while the cloud could not be reached arrives together afterwards', async () => {
  mockOnline = false;
  await monitoring.publishNow();
  expect(mockUploads).toEqual([]);
  mockOnline = true;
  mockReconnect(true);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(mockUploads).toEqual([['bills', 'timeline']]);

  mockRefusal = new Error('Not now.');
  figures.bills = '2';
  await expect(monitoring.publishNow()).rejects.toThrow('Not now.');
  figures.timeline = '2';
  await expect(monitoring.publishNow()).rejects.toThrow('Not now.');
  mockRefusal = null;
  await monitoring.publishNow();
  expect(mockUploads.at(-1)).toEqual(['bills', 'timeline']);
});

test('someone who only watches publishes nothing and reads what the branch has published', async () => {
  monitoring.start({ ...session, role: 'owner_monitor' });
  await monitoring.publishNow();
  expect(mockUploads).toEqual([]);
  mockRows = [
    {
      feature_key: 'bills',
      payload: { title: 'new' },
      updated_at: '2026-03-02T09:00:00Z',
      source_updated_at: null,
    },
    { feature_key: 'gossip', payload: {}, updated_at: '2026-03-02T08:30:00Z', source_updated_at: null },
    {
      feature_key: 'bills',
      payload: { title: 'old' },
      updated_at: '2026-03-02T08:00:00Z',
      source_updated_at: null,
    },
  ];
  const full = jest.spyOn(keyValueStore, 'write').mockRejectedValue(new Error('database or disk is full'));
  expect(await monitoring.get(session.businessId, session.branchId, true)).not.toBeNull();
  full.mockRestore();
  expect(await monitoring.get(session.businessId, session.branchId, true)).toMatchObject({
    features: { bills: { featureKey: 'bills', title: 'new' } },
    serverUpdatedAt: '2026-03-02T09:00:00Z',
    sourceUpdatedAt: '2026-03-02T09:00:00Z',
  });
  mockRows = [];
  expect(await monitoring.get(session.businessId, session.branchId)).toHaveProperty(
    'features.bills.title',
    'new',
  );
});

test('what somebody saw of a branch leaves the device with them', async () => {
  await beginSitting(session);
  await monitoring.publishNow();
  const kept = () => keyValueStore.keys('korvel.feature-monitor.');
  expect(await kept()).not.toEqual([]);
  await endSitting();
  expect(await kept()).toEqual([]);
});

test('from afar, a clinic shows its figures and names no patient', async () => {
  const row = { id: '1', title: 'RCP-1', subtitle: 'Luz Villanueva', value: '', meta: '', status: '' };
  const kpis = [{ label: 'Count', value: '1' }];
  const stop = (['customers', 'transactions'] as const).map((key) =>
    registerFeatureSnapshotBuilder(
      key,
      async () => ({
        title: key,
        summary: '',
        kpis,
        rows: [key === 'customers' ? { ...row, title: 'Luz Villanueva' } : row],
      }),
      ['customers'],
    ),
  );
  const cursor = await loadModuleSyncCursor('clinic', session.businessId, session.branchId);
  await saveModuleSyncCursor({ ...cursor, versions: { customers: 1 } });
  const clinic = { ...session, businessVertical: 'clinic' } as const;
  monitoring.start(clinic);
  await enterWorkplace(clinic);
  await monitoring.publishNow();
  const shown = await monitoring.get(session.businessId, session.branchId);
  for (const end of stop) end();
  expect(shown?.features.customers).toMatchObject({ kpis, rows: [] });
  expect(shown?.features.transactions?.rows).toEqual([{ ...row, subtitle: '' }]);
});

test('nothing open is news, but not from a device that has yet to hear how things stand', async () => {
  const rows = [{ id: '1', title: 'Power', subtitle: '', value: '', meta: '', status: '' }];
  let open = rows;
  const told = async () => (await monitoring.get(session.businessId, session.branchId))?.features;
  const stop = [
    registerFeatureSnapshotBuilder('bills', async () => ({ title: '', summary: '', kpis: [], rows: open }), [
      'bills',
    ]),
    registerFeatureSnapshotBuilder('timeline', async () => ({
      title: '',
      summary: '',
      kpis: [],
      rows: open,
    })),
  ];
  open = [];
  const place = [session.businessId, session.branchId] as const;
  const cursor = await loadModuleSyncCursor('retail', ...place);
  await saveModuleSyncCursor({ ...cursor, versions: { workspace: 1 } });
  await monitoring.publishNow();
  expect(await told()).toEqual({});
  await saveModuleSyncCursor({ ...cursor, versions: { workspace: 1, bills: 1 } });
  await monitoring.publishNow();
  expect(mockUploads).toEqual([['bills']]);
  open = rows;
  await monitoring.publishNow();
  open = [];
  await monitoring.publishNow();
  for (const end of stop) end();
  expect(mockUploads.slice(1)).toEqual([
    ['bills', 'timeline'],
    ['bills', 'timeline'],
  ]);
});
