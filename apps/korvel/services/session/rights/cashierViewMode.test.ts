import { keyValueStore, testKeyValueStore } from '@/platform/testing/keyValueStore';
import {
  CASHIER_VIEW_SCREEN_KEYS,
  DEFAULT_CASHIER_VIEW_POLICY,
  deriveActionsFromPolicy,
  derivePermissionsFromPolicy,
} from './cashierViewPolicy';

const KEY = 'korvel.cashierViewMode.v1';

type Service = typeof import('./cashierViewModeService').cashierViewModeService;

/** The service as it is after a start of the app. */
function start(): Service {
  let service: Service | undefined;
  jest.isolateModules(() => {
    jest.doMock('@/platform/storage/keyValueStore', () => ({ keyValueStore }));
    service = require('./cashierViewModeService').cashierViewModeService;
  });
  return service as Service;
}

test('the policy grants the rights of its screens, and more with their actions', () => {
  expect(derivePermissionsFromPolicy(DEFAULT_CASHIER_VIEW_POLICY)).toHaveLength(22);
  const wider = { ...DEFAULT_CASHIER_VIEW_POLICY, inventoryEdit: true, cash: false, cashFullAccess: true };
  const granted = derivePermissionsFromPolicy(wider);
  expect(granted.slice(3, 10)).toEqual([
    'inventory.manage',
    'products.manage',
    'products.create',
    'products.edit',
    'products.archive',
    'inventory.adjust',
    'stock_count.manage',
  ]);
  expect(granted).not.toContain('cash.manage');
  expect(deriveActionsFromPolicy(wider)).toMatchObject({ canEditInventory: true, cashRemittanceOnly: false });
});

test('a policy from before version 4 loses what that version withdrew, and nothing else', async () => {
  const policy = { bills: true, purchaseOrderDelete: true, pos: 'true', bogus: true };
  await keyValueStore.setItem(KEY, JSON.stringify({ active: true, policyVersion: 3, policy }));
  const state = await start().load();
  expect(state).toMatchObject({ active: true, policyVersion: 4 });
  expect(state.policy).toEqual({ ...DEFAULT_CASHIER_VIEW_POLICY, purchaseOrderDelete: true });
});

test('the device shows a switch at once, also when it can store nothing, and remembers it when it can', async () => {
  const service = start();
  await service.load();
  const seen = jest.fn();
  service.subscribe(seen);

  testKeyValueStore.failWrites(new Error('disk error'));
  await service.enter();
  expect(service.isActiveSync()).toBe(true);
  expect(seen).toHaveBeenCalledTimes(1);
  expect((await start().load()).active).toBe(false);

  await service.updatePolicy(Object.fromEntries(CASHIER_VIEW_SCREEN_KEYS.map((key) => [key, false])));
  expect(service.getActivePermissionSetSync()).toEqual([]);
  expect((await start().load()).active).toBe(true);

  await service.exit();
  expect(service.getActivePermissionSetSync()).toBeUndefined();
  expect(service.getStateSync()).not.toHaveProperty('enteredAt');
  expect(service.getPolicySync().pos).toBe(false);
});
