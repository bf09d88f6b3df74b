/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, sessionOf, until, type Worker } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('./quickPin') as typeof import('./quickPin')),
  ...(require('./typedPin') as typeof import('./typedPin')),
  ...(require('@/apps/korvel/offline/settings/sharedPinRecords') as typeof import('@/apps/korvel/offline/settings/sharedPinRecords')),
  ...(require('@/apps/korvel/services/attendance/attendanceService') as typeof import('@/apps/korvel/services/attendance/attendanceService')),
  ...(require('@/apps/korvel/services/settings/voidPinService') as typeof import('@/apps/korvel/services/settings/voidPinService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('a PIN opens every till of the branch, offline too, and no colleague finds it out', async () => {
  const business = await openTestBusiness({ load, vertical: 'salon' });
  const { cloud, shop, session } = business;
  const cashier: Worker = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' };
  const office = await business.openTill();
  const home = await business.openTill();
  const counter = await business.openTill(undefined, cashier);
  for (const till of [office, home]) await till.own.enterWorkplace(session);
  await counter.own.enterWorkplace(sessionOf(cashier));
  const ben = await office.own.employeeService.createEmployee({
    businessId: shop.business,
    branchId: shop.branch,
    fullName: 'Ben',
    role: 'cashier',
    appRoleEnabled: true,
  });
  const benAt = async ({ own }: typeof office) => {
    await until(async () => Boolean((await own.employeeService.getEmployee(ben.id))?.localPin));
    return (await own.employeeService.getEmployee(ben.id)) ?? ben;
  };
  const tries = async (till: typeof office, pin: string) =>
    till.own.matchesTypedPin(await benAt(till), pin).catch((error: Error) => error.message);

  await office.own.employeeService.resetAppPin(ben.id, '258036');
  const { localPin: salt = '' } = await benAt(office);
  const { hash, kept } = await office.own.provePin('258036', salt);

  // The cashier's till learns the PIN when it is first typed, the owner's other device by itself.
  await until(async () => (await tries(counter, '258036')) === true);
  await benAt(home);
  await until(async () => (await home.own.knownPinHash(ben.id, salt)) !== undefined);
  for (const till of [counter, home]) {
    till.setOnline(false);
    expect(await tries(till, '2580')).toBe(false);
    expect(await tries(till, '258037')).toBe(false);
    expect(await tries(till, '258036')).toBe(true);
    till.setOnline(true);
  }

  // His number stands in the list of who is here.
  const place = { businessId: shop.business, branchId: shop.branch };
  await expect(counter.own.attendanceService.clockWithId(place, ben.employeeNumber ?? '')).rejects.toThrow(
    'The number alone is not enough',
  );

  // Neither a record of a device nor anything that a cashier reads in the cloud has the hash.
  const readable = await cashier.device.from('korvel_employees').select('*').eq('business_id', shop.business);
  expect(JSON.stringify(readable.data)).toContain(salt);
  const shown = JSON.stringify([readable.data, await office.own.employeeService.getEmployee(ben.id)]);
  expect([shown.includes(hash), shown.includes(kept)]).toEqual([false, false]);
  const ask = async (name: string, input: object) => (await cashier.device.rpc(name, input)).data;
  const all = { p_business_id: shop.business, p_holders: [ben.id] };
  expect(await ask('korvel_owner_quick_pins', all)).toEqual([]);
  const pins = [{ holder: ben.id, pin_salt: salt, pin_hash: 'mine' }];
  const { error } = await cashier.device.rpc('korvel_set_quick_pins', {
    p_business_id: shop.business,
    p_pins: pins,
  });
  expect(error?.code).toBe('42501');
  const guess = (pin_hash: string) =>
    ask('korvel_check_quick_pin', { p_holder: ben.id, p_pin_salt: salt, p_pin_hash: pin_hash });
  const answers = [];
  // A copy of what a device keeps holds no proof.
  answers.push(await guess(kept));
  for (let turn = 0; turn < 15; turn += 1) answers.push(await guess(`guess ${turn}`));
  expect(answers).toEqual([...Array(15).fill('wrong'), 'locked']);
  expect(await guess(hash)).toBe('locked');

  // A new PIN makes the old one useless, and a till that has not met it says so.
  await office.own.employeeService.resetAppPin(ben.id, '1379');
  await until(async () => (await benAt(counter)).localPin !== salt);
  counter.setOnline(false);
  for (const pin of ['258036', '1379']) {
    expect(await tries(counter, pin)).toContain('cannot check the PIN of Ben offline yet');
  }
  await business.end();
}, 180_000);

test('the PIN of a branch guards each of its tills, and the one till cannot be used to find it out', async () => {
  const business = await openTestBusiness({ load });
  const { shop, session, cloud } = business;
  const cashier: Worker = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' };
  const office = await business.openTill();
  const counter = await business.openTill(undefined, cashier);
  await office.own.enterWorkplace(session);
  await counter.own.enterWorkplace(sessionOf(cashier));
  // Until it has heard of none.
  await until(async () => !(await counter.own.hasVoidPin()));

  await office.own.setVoidPin('8642');
  await until(() => counter.own.hasVoidPin());
  await until(async () =>
    counter.own.verifyVoidPin('8642').then(
      ({ authorized }) => authorized,
      () => false,
    ),
  );
  counter.setOnline(false);
  expect(await counter.own.verifyVoidPin('8642')).toEqual({ authorized: true });
  expect(await counter.own.verifyVoidPin('8643')).toEqual({ authorized: false });
  counter.setOnline(true);

  const changes = { branch_id: shop.branch, pin_salt: null };
  const removal = await cashier.device.rpc('korvel_write_records', {
    p_business_id: shop.business,
    p_table: 'korvel_branch_pins',
    p_records: [{ id: shop.branch, changes }],
  });
  const replacement = await cashier.device.rpc('korvel_set_quick_pins', {
    p_business_id: shop.business,
    p_pins: [{ holder: shop.branch, pin_salt: '4.x', pin_hash: 'mine' }],
  });
  expect([removal.error?.code, replacement.error?.code]).toEqual(['42501', '42501']);

  await office.own.clearVoidPin(undefined, '8642');
  await until(async () => !(await counter.own.hasVoidPin()));
  await business.end();
});

test('a PIN of before opens as it did, and is kept as well as a new one once it is typed', async () => {
  const business = await openTestBusiness({ load });
  const { cloud, shop, session } = business;
  const [counter, home] = [await business.openTill(), await business.openTill()];
  for (const till of [counter, home]) await till.own.enterWorkplace(session);
  const entered = { ...session, fullName: 'Ben', role: 'cashier', appRoleEnabled: true } as const;
  const { id } = await counter.own.employeeService.createEmployee(entered);
  const salt = '6.5a17';
  const { kept } = await counter.own.provePin('258036', salt);
  await until(
    async () =>
      (
        await cloud.sql(`update korvel_employees set pin_salt = '${salt}', pin_login_enabled = true, updated_at = now()
          where id = '${id}' returning id`)
      ).length > 0,
  );
  await cloud.sql(`insert into korvel.pins values ('${id}', '${shop.business}', '${salt}', '${kept}')`);
  const saltAt = async ({ own }: typeof counter) => (await own.employeeService.getEmployee(id))?.localPin;
  const types = async ({ own }: typeof counter, pin: string) => {
    const ben = await own.employeeService.getEmployee(id);
    return ben && own.matchesTypedPin(ben, pin);
  };
  for (const till of [counter, home]) await until(async () => (await saltAt(till)) === salt);
  expect(await types(counter, '258037')).toBe(false);
  expect(await types(counter, '258036')).toBe(true);
  for (const till of [counter, home]) {
    await until(async () => /^[0-9a-f]{32}$/.test((await saltAt(till)) ?? ''));
  }
  counter.setOnline(false);
  for (const till of [counter, home]) {
    expect([await types(till, '258037'), await types(till, '258036')]).toEqual([false, true]);
  }
  await business.end();
});
