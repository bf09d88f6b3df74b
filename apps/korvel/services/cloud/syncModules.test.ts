import { recipes, unitConversions } from '@/apps/korvel/offline/inventory/recipes/recipeRecords';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import {
  BUSINESS_SYNC_MODULES,
  datasetMode,
  datasetsForModule,
  enabledSyncDatasets,
  isSyncDataset,
  moduleKeyForVertical,
  refreshModuleDatasetSyncFlags,
} from './syncModules';

const mockRpc = jest.fn();
jest.mock('@/platform/cloud/openCloud', () => ({
  openCloud: async () => ({ rpc: (...input: unknown[]) => mockRpc(...input) }),
}));

test('verticals and modules', () => {
  expect(['resto', 'salon', 'lawfirm', '', undefined].map(moduleKeyForVertical)).toEqual([
    'resto',
    null,
    null,
    null,
    null,
  ]);
  expect(
    datasetsForModule('hardware')
      .slice(13)
      .map(({ key }) => key),
  ).toEqual(['timeline', 'hardware', 'quotations']);
  expect(datasetsForModule('duvozoz')).toHaveLength(17);
  expect(datasetsForModule('salon')).toEqual([]);
  expect([datasetMode('retail', 'cash'), datasetMode('retail', 'food_service')]).toEqual(['aggregate', null]);
});

test('every trade hears what its goods and services are made of', () => {
  const datasets = [recipes, unitConversions].map(({ options: { access } }) => access?.dataset ?? '');
  const deaf = BUSINESS_SYNC_MODULES.filter((module) => datasets.some((key) => !datasetMode(module, key)));
  expect(deaf).toEqual([]);
});

test('a dataset that only a kind of records names is pulled by every business', () => {
  declareRecords({
    name: 'visits',
    domains: [],
    cloud: wholeRecord({ table: 'korvel_visits' }),
    access: { dataset: 'visits', read: [], add: [], change: [], remove: [] },
  });
  expect([datasetMode('retail', 'visits'), datasetMode('hardware', 'visits')]).toEqual(['state', 'state']);
  expect(isSyncDataset('visits')).toBe(true);
});

test('the cloud decides what is pulled; what it does not mention or answer stays as it was', async () => {
  const refresh = () => refreshModuleDatasetSyncFlags('retail', 'b', 'r');
  expect(await enabledSyncDatasets('retail', 'b', 'r')).toEqual([]);
  mockRpc.mockResolvedValue({
    data: {
      flags: [
        { dataset: 'sales', enabled: true },
        { dataset: 'catalog', enabled: true },
        { dataset: 'wages', enabled: 'true' },
        { dataset: 'food_service', enabled: true },
      ],
    },
  });
  expect(await refresh()).toEqual(['catalog', 'sales']);
  mockRpc.mockResolvedValue({ data: { flags: [{ dataset: 'sales', enabled: false }] } });
  expect(await refresh()).toEqual(['catalog']);
  mockRpc.mockResolvedValue({ data: null, error: { message: 'refused' } });
  expect(await refresh()).toEqual(['catalog']);
  const stored = await keyValueStore.getItem('korvel.business-module-sync-v2.flags.v2');
  expect(JSON.parse(stored ?? '')).toMatchObject({ 'retail:b:r:catalog': true, 'retail:b:r:sales': false });
});
