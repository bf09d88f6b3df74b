import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import { settingsAuditService } from '@/apps/korvel/services/audit/settingsAuditService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import { paymentSettingsService as service } from './paymentSettingsService';

const main = { businessId: 'b:1', branchId: 'm/1' };
const other = { businessId: 'b', branchId: '1:m/1' };

beforeEach(() => enterWorkplace({ ...main, userId: 'nena', role: 'owner' }));

test('offers what the context allows and the branch takes, and cash when there is nothing else', async () => {
  expect(await service.getEnabled('pos')).not.toContain('card');
  expect(await service.getEnabled('bill')).toEqual([
    'cash',
    'check',
    'gcash',
    'maya',
    'qrph',
    'bank_transfer',
  ]);
  for (const method of await service.getEnabled('expense', main)) {
    await service.update(method, { enabled: false }, main);
  }
  expect(await service.getEnabled('expense', main)).toEqual(['cash']);
});

test('a branch follows the device in what it has not set up itself', async () => {
  await service.update('gcash', { accountNumber: '0917' });
  await service.update('maya', { key: 'gcash', notes: 'Ask first', enabled: false }, main);
  await service.update('gcash', { accountNumber: '0918' });
  expect(await service.getAll(main)).toMatchObject({
    gcash: { accountNumber: '0918' },
    maya: { key: 'maya', notes: 'Ask first', enabled: false, updatedAt: expect.any(String) },
  });
  expect((await service.getAll(other)).gcash.accountNumber).toBe('0918');
});

test('two settings that are saved at once are both kept', async () => {
  await Promise.all([
    service.update('gcash', { notes: 'a' }, main),
    service.update('maya', { notes: 'b' }, main),
  ]);
  expect(await service.getAll(main)).toMatchObject({ gcash: { notes: 'a' }, maya: { notes: 'b' } });
});

test.each(['null', '7', 'no json', '{"gcash":{"enabled":false}}'])(
  'completes what is stored: %s',
  async (text) => {
    testKeyValueStore.writeFromAnotherTab({ set: [['korvel.paymentSettings.v1', text]] });
    const settings = await service.getAll();
    expect(Object.keys(settings)).toHaveLength(11);
    expect(settings.gcash.enabled).toBe(!text.includes('false'));
    expect(settings.cash.enabled).toBe(true);
  },
);

test.each([
  [undefined, 'Unspecified'],
  ['bank_transfer', 'Bank Transfer'],
  ['counter_cash', 'counter cash'],
])('names %s', (method, label) => {
  expect(paymentMethodLabel(method)).toBe(label);
});

test('customers can pay from afar into wallets whose number or QR code is entered', async () => {
  const wallets = () => service.walletsShown(main);
  expect(await wallets()).toEqual([]);
  await service.update('gcash', { accountNumber: '0917 123 4567' }, main);
  await service.update('maya', { accountName: 'Nena' }, main);
  expect(await wallets()).toEqual(['GCash']);
  await service.update('gcash', { enabled: false }, main);
  expect(await wallets()).toEqual([]);
});

test('writes down who let customers pay into another account, and nothing of other settings', async () => {
  await service.update('gcash', { accountName: 'Nena', accountNumber: '0917' }, main);
  await service.update('gcash', { accountNumber: '0999' }, main);
  await service.update('gcash', { enabled: false, notes: 'Ask first', accountNumber: '0999' }, main);
  const [last, ...earlier] = await settingsAuditService.listRecords();
  expect(last).toMatchObject({ previousValue: 'GCash · Nena · 0917', newValue: 'GCash · Nena · 0999' });
  expect(earlier).toHaveLength(1);
});
