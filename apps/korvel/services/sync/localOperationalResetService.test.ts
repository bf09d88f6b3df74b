import { menuItems, numberingPolicies } from '@/apps/korvel/offline/editions/editionRecords';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { branchResetEpochKey } from '@/apps/korvel/offline/sync/branchEpochs';
import { loadModuleSyncCursor, saveModuleSyncCursor } from '@/apps/korvel/offline/sync/syncCursors';
import { registerBranchReset } from '@/apps/korvel/services/cloud/syncRegistry';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import { localOperationalResetService } from './localOperationalResetService';

jest.mock('@/platform/cloud/supabase', () => ({ supabase: null }));

const stored = () => {
  const contents = testKeyValueStore.contents();
  return Object.fromEntries(Object.entries(contents).map(([key, value]) => [key, JSON.parse(value)]));
};
const sale = (id: string, branchId: string) => ({ id, businessId: 'shop', branchId, syncStatus: 'pending' });

const loans = createJsonStore<unknown[]>({ key: 'korvel.loans.v1', defaults: () => [] });

test('the reset branch is empty, every other keeps its records and its unsent sales', async () => {
  await keyValueStore.write({
    set: Object.entries({
      'korvel.transactions.v1': {
        version: 1,
        transactions: [sale('a', 'here'), sale('b', 'there')],
        refunds: [],
      },
      'korvel.transactionJournal.v1.c': { transaction: sale('c', 'here'), paymentIntents: [] },
      'korvel.transactionJournal.v1.d': { transaction: sale('d', 'there'), paymentIntents: [] },
      'korvel.txSeq.20260302': 41,
      'korvel.today-sales.snapshot.v1:shop:here': { branchId: 'here', total: 5 },
      'korvel.voidAudit.v1': [sale('e', 'here')],
      'korvel.businessProfile.v1': { branchId: 'here', name: 'Kape' },
    }).map(([key, value]) => [key, JSON.stringify(value)]),
  });
  await keyValueStore.setItem('korvel:customers:v1', '[{"id":"nena"');
  await loans.save([sale('f', 'here'), sale('g', 'there')]);
  const ofShop = { businessId: 'shop', updatedAt: '' };
  await menuItems.save([{ ...ofShop, id: 'menu', productId: 'kape' }]);
  await numberingPolicies.save([{ ...ofShop, id: 'mine', branchId: 'here' }]);

  await localOperationalResetService.purge('shop', 'here', 7);

  expect(await keyValueStore.getItem('korvel:customers:v1')).toBe('[{"id":"nena"');
  await keyValueStore.removeItem('korvel:customers:v1');
  expect(await loans.load()).toEqual([sale('g', 'there')]);
  expect(stored()).toMatchObject({
    'korvel.transactions.v1': { version: 1, transactions: [sale('b', 'there')], refunds: [] },
    'korvel.transactionJournal.v1.d': { transaction: sale('d', 'there') },
    'korvel.txSeq.20260302': 41,
    'korvel.businessProfile.v1': { name: 'Kape' },
    [branchResetEpochKey('shop', 'here')]: 7,
  });
  for (const gone of [
    'korvel.transactionJournal.v1.c',
    'korvel.today-sales.snapshot.v1:shop:here',
    'korvel.voidAudit.v1',
  ]) {
    expect(stored()).not.toHaveProperty([gone]);
  }
  expect([await menuItems.count(ofShop), await numberingPolicies.count(ofShop)]).toEqual([1, 0]);
});

test('a purge that fails halfway stores no epoch, so that it is repeated', async () => {
  const clear = jest
    .fn()
    .mockRejectedValueOnce(new Error('The drawer is locked.'))
    .mockResolvedValue(undefined);
  const forget = jest.fn();
  registerBranchReset({ name: 'drawers', clear, forget });
  await expect(localOperationalResetService.purge('shop', 'here', 7)).rejects.toThrow(
    'The drawer is locked.',
  );
  expect(await keyValueStore.getItem(branchResetEpochKey('shop', 'here'))).toBeNull();
  expect(forget).not.toHaveBeenCalled();
  await localOperationalResetService.purge('shop', 'here', 7);
  expect(await keyValueStore.getItem(branchResetEpochKey('shop', 'here'))).toBe('7');
  expect(forget).toHaveBeenCalledTimes(1);
  // This tab must not remember either what another one has emptied.
  testKeyValueStore.writeFromAnotherTab({ set: [[branchResetEpochKey('shop', 'here'), '8']] });
  expect(forget).toHaveBeenCalledTimes(2);
});

test('the branch is pulled anew from its beginning', async () => {
  const versions = { sales: 40 };
  for (const branchId of ['here', 'there']) {
    await saveModuleSyncCursor({ module: 'cafe', businessId: 'shop', branchId, versions, updatedAt: '' });
  }
  await localOperationalResetService.purge('shop', 'here', 1);
  const known = async (branchId: string) => (await loadModuleSyncCursor('cafe', 'shop', branchId)).versions;
  expect([await known('here'), await known('there')]).toEqual([{}, versions]);
});
