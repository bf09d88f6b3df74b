/*
 * Follows Cashier View through app starts, changes of person and failing storage. The service
 * keeps the shown state in module memory and the stores follow, so the tests load fresh modules
 * over the same stores to tell what is remembered from what is merely shown. The view goes with
 * the owner's account, the policy with the business.
 */
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { secureStore } from '@/platform/storage/secureStore';
import { keyValueStore, testKeyValueStore } from '@/platform/testing/keyValueStore';
import {
  CASHIER_VIEW_SCREEN_KEYS,
  DEFAULT_CASHIER_VIEW_POLICY,
  deriveActionsFromPolicy,
  derivePermissionsFromPolicy,
} from './cashierViewPolicy';

type Service = typeof import('./cashierViewModeService').cashierViewModeService;
type Workplace = typeof import('@/apps/korvel/services/session/workplace');

/** The app as it is after a start. */
function restart(): { service: Service } & Workplace {
  let app: ({ service: Service } & Workplace) | undefined;
  // Fresh modules forget the shown state and the unstored views, while both mocks hand in the same
  // stores as before. Workplace and service are required in one registry, so that they count the
  // same sign-ins.
  jest.isolateModules(() => {
    jest.doMock('@/platform/storage/keyValueStore', () => ({ keyValueStore }));
    jest.doMock('@/platform/storage/secureStore', () => ({ secureStore }));
    app = {
      ...require('@/apps/korvel/services/session/workplace'),
      service: require('./cashierViewModeService').cashierViewModeService,
    };
  });
  return app as { service: Service } & Workplace;
}
const start = () => restart().service;

const owner: KorvelSession = { userId: 'nena', businessId: 'cafe', branchId: 'main', role: 'owner' };

test('the policy grants the rights of its screens, and more with their actions', () => {
  expect(derivePermissionsFromPolicy(DEFAULT_CASHIER_VIEW_POLICY)).toHaveLength(22);
  // cashFullAccess is on while its screen, cash, is off: the action alone must not bring
  // cash.manage.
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

test('an owner whose staff stand there takes over what the whole device had once, without what version 4 withdrew', async () => {
  await restart().enterWorkplace(owner);
  // Version 3 is below 4, so bills is turned off; purchaseOrderDelete is not among those reset and
  // stays. The text 'true' is no boolean and bogus no known key, so neither gets through.
  const policy = { bills: true, purchaseOrderDelete: true, pos: 'true', bogus: true };
  const stored = { active: true, enteredIn: { businessId: 'cafe' }, policyVersion: 3, policy };
  await keyValueStore.setItem('korvel.cashierViewMode.v1', JSON.stringify(stored));
  const { service, enterWorkplace } = restart();
  const state = await service.load();
  expect(state).toMatchObject({ active: true, policyVersion: 4 });
  expect(state.policy).toEqual({ ...DEFAULT_CASHIER_VIEW_POLICY, purchaseOrderDelete: true });
  await enterWorkplace({ ...owner, userId: 'ben', businessId: 'shop' });
  expect(service.getStateSync()).toMatchObject({ active: false, policy: DEFAULT_CASHIER_VIEW_POLICY });
});

test('the device shows a switch at once, also when it can store nothing, and remembers it when it can', async () => {
  const { service, enterWorkplace } = restart();
  await enterWorkplace(owner);
  const seen = jest.fn();
  service.subscribe(seen);

  testKeyValueStore.failWrites(new Error('disk error'));
  await service.enter();
  expect(service.isActiveSync()).toBe(true);
  expect(seen).toHaveBeenCalledTimes(1);
  // The new app has just the stores to go by; the switch is held in the memory of the first.
  expect((await start().load()).active).toBe(false);

  // Saving the policy also stores the view that had failed before. With the screens off the set is
  // empty, which differs from undefined, the answer while the view is off.
  await service.updatePolicy(Object.fromEntries(CASHIER_VIEW_SCREEN_KEYS.map((key) => [key, false])));
  expect(service.getActivePermissionSetSync()).toEqual([]);
  expect((await start().load()).active).toBe(true);

  await service.exit();
  expect(service.getActivePermissionSetSync()).toBeUndefined();
  expect(service.getStateSync()).not.toHaveProperty('enteredAt');
  expect(service.getPolicySync().pos).toBe(false);
});

test('the owner hands the device over: who signs in there has a view of their own, and finds hers with her account', async () => {
  const { service, enterWorkplace, leaveWorkplace } = restart();
  await enterWorkplace(owner);
  await service.updatePolicy({ reports: true });
  await service.enter();
  // Ana and Leo are no owners, so the view is off for them, yet they share the cafe's policy with
  // its reports. In the second cafe it is the reverse: her account brings the view along, the
  // business has its own policy.
  const next: Array<[KorvelSession, { active: boolean; reports: boolean }]> = [
    [
      { ...owner, userId: 'ana', role: 'cashier' },
      { active: false, reports: true },
    ],
    [
      { ...owner, userId: 'leo', role: 'cashier', atMost: 'quick_pin' },
      { active: false, reports: true },
    ],
    [
      { ...owner, userId: 'ben', businessId: 'shop' },
      { active: false, reports: false },
    ],
    [owner, { active: true, reports: true }],
    [
      { ...owner, businessId: 'second cafe' },
      { active: true, reports: false },
    ],
  ];
  for (const [session, { active, reports }] of next) {
    await leaveWorkplace();
    expect(service.isActiveSync()).toBe(false);
    await enterWorkplace(session);
    expect([session.userId, service.isActiveSync(), service.getPolicySync().reports]).toEqual([
      session.userId,
      active,
      reports,
    ]);
  }
  // Called in the second cafe, it ends the view in the first as well, since both go with one
  // account.
  await service.exitForOwner();
  await enterWorkplace(owner);
  expect(service.isActiveSync()).toBe(false);
});
