/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('@/apps/korvel/offline/catalog/catalogKinds') as typeof import('@/apps/korvel/offline/catalog/catalogKinds')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/apps/korvel/services/settings/inventoryResetPinService') as typeof import('@/apps/korvel/services/settings/inventoryResetPinService')),
  ...(require('@/apps/korvel/services/settings/voidPinService') as typeof import('@/apps/korvel/services/settings/voidPinService')),
  ...(require('./branchDataResetService') as typeof import('./branchDataResetService')),
});

test('a reset empties its branch on every device and leaves the others alone, for an owner who knows both PINs', async () => {
  const business = await openTestBusiness({ load });
  const { cloud, shop, session } = business;
  const { businessId, branchId } = session;
  const [office, counter] = [await business.openTill(), await business.openTill()];
  for (const till of [office, counter]) await till.own.enterWorkplace(session);
  const { data: north } = await shop.device.rpc('ortano_create_pending_branch', {
    p_business_id: businessId,
    p_branch_name: 'North',
  });
  const add = (till: typeof office, place: string, name: string) =>
    till.own.categories.save([
      { id: randomUUID(), businessId, branchId: place, name, sortOrder: 1, status: 'active', updatedAt: '' },
    ]);
  const inCloud = async () =>
    (await cloud.sql<{ name: string }>('select name from korvel_categories order by 1')).map(
      ({ name }) => name,
    );
  await add(office, branchId, 'Kape');
  await until(async () => (await counter.own.categories.count({ businessId, branchId })) === 1);
  await office.own.setVoidPin('8642');
  await office.own.setInventoryResetPin('1357');
  await until(async () => (await cloud.sql('select from korvel.valid_pins')).length === 1);

  counter.setOnline(false);
  await add(counter, branchId, 'Late');
  await add(counter, north.branch_id, 'Gulay');

  const reset = (resetPin: string, ownerPin: string) =>
    office.own.resetBranchData({ resetPin, ownerPin }).catch((error: Error) => error.message);
  expect(await reset('1358', '8642')).toBe('Incorrect Reset PIN. Reset cancelled.');
  expect(await reset('1357', '8643')).toBe('Incorrect Owner PIN. Reset cancelled.');
  const cashier = await hire(cloud, shop, 'cashier');
  const asked = { p_business_id: businessId, p_branch_id: branchId };
  const byHand = async (device: typeof shop.device) => {
    const { data, error } = await device.rpc('korvel_reset_branch_operational_data', asked);
    return error?.message ?? data;
  };
  expect(await byHand(cashier.device)).toBe('Only the business owner can reset branch data.');
  expect(await byHand(shop.device)).toEqual({ refused: 'unknown' });
  expect(await inCloud()).toEqual(['Kape']);

  // Nobody else is on this Wi-Fi.
  const done = await reset('1357', '8642');
  expect(done).toEqual({ removed: expect.any(Number), isHeard: false });
  expect(done).not.toHaveProperty('removed', 0);
  expect(await office.own.categories.count({ businessId, branchId })).toBe(0);
  counter.setOnline(true);
  await until(async () => (await inCloud()).includes('Gulay'));
  await until(async () => (await counter.own.categories.count({ businessId, branchId })) === 0);
  expect(await inCloud()).toEqual(['Gulay']);
  expect(await office.own.verifyVoidPin('8642')).toEqual({ authorized: true });
  await business.end();
}, 150_000);
