/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

// Tries each role in turn at the tables and files themselves: the app's own checks are not asked here.

const FILES = 'korvel-clinic-private';
const now = '2026-01-01T00:00:00Z';
let cloud: TestCloud;
let clinic: Shop;

beforeAll(async () => {
  cloud = await TestCloud.start();
  clinic = await openShop(cloud, 'Klinika', 'clinic');
});
afterAll(() => cloud.stop());

const write = (by: Shop, table: string, id: string, changes: object) =>
  by.device.rpc('korvel_write_records', {
    p_business_id: clinic.business,
    p_table: table,
    p_records: [{ id, changes: { branch_id: clinic.branch, updated_at: now, ...changes } }],
  });

const put = async (by: Shop, table: string, changes: object, id: string = randomUUID()) => {
  await write(by, table, id, changes).throwOnError();
  return id;
};

const provider = (userId?: string) =>
  put(clinic, 'korvel_providers', { record: { displayName: 'Dr. Lim', userId } });
const patient = (customer_name: string) => put(clinic, 'korvel_customers', { customer_name });

interface Time {
  taken: string;
  from: string;
  to: string;
}

let seq = 0;
const item = (more: object) => {
  seq += 1;
  return { id: randomUUID(), seq, at: now, deviceId: 'desk', ...more };
};
const stage = (name: string, far: number) => item({ set: { stage: name }, far });
const orderOf = (kind: string, changes: readonly object[]) => ({
  kind,
  number: '1',
  createdAt: now,
  deviceId: 'desk',
  changes,
  lines: [],
  sends: [],
  payments: [],
  releases: [],
  turns: [],
  receipts: [],
});
const visitOf = (customerId: string, times: readonly Time[]) =>
  orderOf('clinic', [item({ set: { customerId, times, stage: 'scheduled' }, far: 0 })]);

const at = (taken: string, hour: number): Time => ({
  taken,
  from: `2026-03-02T${String(hour).padStart(2, '0')}:00`,
  to: `2026-03-02T${String(hour + 1).padStart(2, '0')}:00`,
});

const heldBy = async (id: string) =>
  (await cloud.sql(`select 1 from korvel.taken_times where order_id = '${id}'`)).length;

test('each role reads what is theirs, at the tables and the files, and doctors their own patients', async () => {
  const people = {
    cashier: await hire(cloud, clinic, 'cashier'),
    customerService: await hire(cloud, clinic, 'customer_service'),
    scheduler: await hire(cloud, clinic, 'schedule_supervisor'),
    manager: await hire(cloud, clinic, 'branch_sales_manager'),
    admin: await hire(cloud, clinic, 'super_admin'),
    monitor: await hire(cloud, clinic, 'owner_monitor'),
    lim: await hire(cloud, clinic, 'vertical_operator'),
    santos: await hire(cloud, clinic, 'vertical_operator'),
    newDoctor: await hire(cloud, clinic, 'vertical_operator'),
  };
  const second = randomUUID();
  await cloud.sql(`insert into public.korvel_branches (id, business_id, branch_name)
    values ('${second}', '${clinic.business}', 'Second')`);
  const others = {
    elsewhere: await hire(cloud, { ...clinic, branch: second }, 'branch_sales_manager'),
    stranger: await openShop(cloud, 'Another clinic', 'clinic'),
  };
  const [lim, santos] = [await provider(people.lim.user), await provider(people.santos.user)];
  const [luz, bea] = [await patient('Luz'), await patient('Bea')];
  // A visit with two services belongs to both doctors.
  await put(clinic, 'korvel_orders', { record: visitOf(luz, [at(lim, 9), at(santos, 10)]) });
  const beas = await put(clinic, 'korvel_orders', { record: visitOf(bea, [at(santos, 9)]) });
  await put(clinic, 'korvel_orders', { record: orderOf('bill', []) });
  for (const patientId of [luz, bea]) {
    await put(clinic, 'korvel_visit_requests', { record: { patientId, kind: 'waitlist' } });
    await put(people.cashier, 'korvel_billing_statements', { record: { patientId } });
    const id = await put(clinic, 'korvel_patient_records', { record: { patientId, kind: 'file' } });
    const file = `${clinic.business}/${clinic.branch}/${patientId}/${id}/piece`;
    const piece = new Uint8Array([1]);
    const type = { contentType: 'application/octet-stream' };
    expect((await clinic.device.storage.from(FILES).upload(file, piece, type)).error).toBeNull();
  }
  const event = { id: randomUUID(), changes: { branch_id: clinic.branch, updated_at: now } };
  const leave = (by: Shop) =>
    by.device.rpc('korvel_record_patient_events', {
      p_business_id: clinic.business,
      p_events: [{ ...event, changes: { ...event.changes, record: { patientId: luz, by: { id: 'x' } } } }],
    });
  expect((await leave(others.stranger)).error?.code).toBe('42501');
  await leave(people.cashier).throwOnError();

  const idsIn = async ({ device }: Shop, table: string, column: string) =>
    ((await device.from(table).select('*')).data ?? []).map((row) => row[column]);
  const called = new Map([
    [luz, 'Luz'],
    [bea, 'Bea'],
  ]);
  const read = async (who: Shop) => {
    const tables = [
      ['korvel_customers', 'id'],
      ['korvel_visit_requests', 'patient_id'],
      ['korvel_orders', 'patient_id'],
      ['korvel_patient_records', 'patient_id'],
      ['korvel_patient_events', 'patient_id'],
    ] as const;
    const names = [];
    for (const [table, column] of tables) {
      const found = await idsIn(who, table, column);
      names.push(
        found
          .map((id) => called.get(id) ?? 'bill')
          .sort()
          .join(' '),
      );
    }
    const files = await cloud.sql<{ name: string }>(
      `select name from storage.objects where bucket_id = '${FILES}'`,
      who.user,
    );
    names.push(
      files
        .map(({ name }) => called.get(name.split('/')[2] ?? ''))
        .sort()
        .join(' '),
    );
    return names;
  };
  const everybody = 'Bea Luz';
  const visits = `${everybody} bill`;
  const seen = Object.fromEntries(
    await Promise.all(
      Object.entries({ owner: clinic, ...people, ...others }).map(async ([name, who]) => [
        name,
        await read(who),
      ]),
    ),
  );
  expect(seen).toEqual({
    owner: [everybody, everybody, visits, everybody, 'Luz', everybody],
    manager: [everybody, everybody, visits, everybody, 'Luz', everybody],
    cashier: [everybody, everybody, visits, '', '', ''],
    customerService: [everybody, everybody, visits, '', '', ''],
    admin: [everybody, everybody, visits, '', '', ''],
    scheduler: [everybody, everybody, everybody, '', '', ''],
    // Figures alone, and the bills that are no visits.
    monitor: ['', '', 'bill', '', '', ''],
    lim: ['Luz', 'Luz', 'Luz', 'Luz', 'Luz', 'Luz'],
    santos: [everybody, everybody, everybody, everybody, 'Luz', everybody],
    newDoctor: ['', '', '', '', '', ''],
    elsewhere: ['', '', '', '', '', ''],
    stranger: ['', '', '', '', '', ''],
  });
  const statements = (who: Shop) => idsIn(who, 'korvel_billing_statements', 'patient_id');
  expect([await statements(people.lim), (await statements(people.cashier)).length]).toEqual([[luz], 2]);
  const [signed] = await cloud.sql<{ id: string }>(
    "select record -> 'by' ->> 'id' as id from public.korvel_patient_events",
  );
  expect(signed?.id).toBe(people.cashier.user);

  // What nobody may do: make a patient one's own, change what is written, finalize without being a doctor.
  const refused = async (by: Shop, table: string, record: object, id?: string) =>
    (await write(by, table, id ?? randomUUID(), { record })).error?.code;
  expect(await refused(people.lim, 'korvel_orders', visitOf(bea, [at(lim, 15)]))).toBe('42501');
  const stolen = { ...visitOf(luz, []), changes: [item({ set: { customerId: luz } })] };
  expect(await refused(people.lim, 'korvel_orders', stolen, beas)).toBe('42501');
  const own = { patientId: luz, kind: 'result', status: 'final' };
  expect(await refused(people.lim, 'korvel_patient_records', { ...own, patientId: bea })).toBe('42501');
  expect(await refused(people.manager, 'korvel_patient_records', own)).toBe('42501');
  expect(await refused(people.cashier, 'korvel_patient_records', { ...own, status: 'draft' })).toBe('42501');
  expect(await refused(people.scheduler, 'korvel_orders', visitOf(bea, [at(lim, 15)]))).toBe('42501');
  const id = await put(people.lim, 'korvel_patient_records', { record: own });
  expect(await refused(people.lim, 'korvel_patient_records', { ...own, status: 'draft' }, id)).toBe('42501');
  expect(await refused(people.lim, 'korvel_providers', { userId: people.lim.user })).toBe('42501');

  await cloud.sql(
    `update public.korvel_users set status = 'removed' where auth_user_id = '${people.santos.user}'`,
  );
  expect(await read(people.santos)).toEqual(seen.stranger);
});

test('who serves in the salon beside a clinic reads its customers, and no patients', async () => {
  const salon = randomUUID();
  await cloud.sql(`insert into public.korvel_branches (id, business_id, branch_name, business_vertical)
    values ('${salon}', '${clinic.business}', 'Salon', 'salon')`);
  const stylist = await hire(cloud, { ...clinic, branch: salon }, 'vertical_operator');
  await patient('Luz');
  await put(clinic, 'korvel_customers', { customer_name: 'Dina', branch_id: salon });
  const { data } = await stylist.device.from('korvel_customers').select('customer_name').throwOnError();
  expect(data).toEqual([{ customer_name: 'Dina' }]);
});

test('who pays the bills of a clinic out of its drawers knows the drawers, and not who has paid into them', async () => {
  const bookkeeper = await hire(cloud, clinic, 'customer_service');
  await cloud.sql(`insert into public.korvel_role_permission_overrides (business_id, branch_id, role_id, permissions)
    values ('${clinic.business}', '${clinic.branch}', 'customer_service', '{bills.manage}')`);
  const opened = { pos_unit_id: 'desk', date: '2026-03-02', opened_at: now, status: 'open' };
  await put(clinic, 'korvel_cash_shifts', opened);
  const paid = { source_type: 'credit_payment', payment_method: 'cash', amount: 50, created_at: now };
  await put(clinic, 'korvel_drawer_collections', { ...paid, pos_unit_id: 'desk', label: 'Luz' });
  const amounts = ['korvel_cash_shifts', 'korvel_drawer_collections'].map(
    async (table) => (await bookkeeper.device.from(table).select('id').throwOnError()).data?.length,
  );
  expect(await Promise.all(amounts)).toEqual([1, 0]);
});

test('an hour is given once, whoever cancels, comes back or was booked without a line', async () => {
  const [doctor, luz] = [await provider(), await patient('Luz')];
  const book = (record: object, id: string) =>
    clinic.device.rpc('korvel_book', {
      p_business_id: clinic.business,
      p_records: [{ id, changes: { branch_id: clinic.branch, updated_at: now, record } }],
    });
  const [first, late, third] = [randomUUID(), randomUUID(), randomUUID()];
  const nine = visitOf(luz, [at(doctor, 9)]);
  await book(nine, first).throwOnError();
  // The answer got lost, so the same booking comes again.
  await book(nine, first).throwOnError();
  expect((await book(visitOf(luz, [at(doctor, 9)]), third)).error?.code).toBe('23P01');
  // Booked offline: the patient was promised it.
  const promised = visitOf(luz, [at(doctor, 9)]);
  await put(clinic, 'korvel_orders', { record: promised }, late);
  expect([await heldBy(first), await heldBy(late), await heldBy(third)]).toEqual([1, 0, 0]);

  const steps = [stage('completed', 4), stage('cancelled', 0.5)];
  await put(clinic, 'korvel_orders', { record: { ...nine, changes: [...nine.changes, ...steps] } }, first);
  // Who was treated stays treated.
  expect(await heldBy(first)).toBe(1);
  const back = [...nine.changes, ...steps, stage('no_show', 4.5)];
  await put(clinic, 'korvel_orders', { record: { ...nine, changes: back } }, first);
  expect(await heldBy(first)).toBe(0);
  const noted = { ...promised, changes: [...promised.changes, item({ set: { note: 'Calls first' } })] };
  await put(clinic, 'korvel_orders', { record: noted }, late);
  expect(await heldBy(late)).toBe(1);
});

test('a doctor’s devices hear of all that is on file of a patient who is booked with them', async () => {
  const doctor = await hire(cloud, clinic, 'vertical_operator');
  const [own, luz] = [await provider(doctor.user), await patient('Luz')];
  await put(clinic, 'korvel_patient_records', { record: { patientId: luz, kind: 'form' } });
  const pull = async (dataset: string, after: number) => {
    const { data } = await doctor.device
      .rpc('business_module_pull_changes', {
        p_business_id: clinic.business,
        p_branch_id: clinic.branch,
        p_module: 'clinic',
        p_dataset: dataset,
        p_after: after,
        p_limit: 1000,
      })
      .throwOnError();
    return data as { nextCursor: number; changes: Array<{ record?: { patient_id?: string; id: string } }> };
  };
  const before = [await pull('patient_records', 0), await pull('customers', 0)] as const;
  expect(before.flatMap(({ changes }) => changes)).toEqual([]);
  await put(clinic, 'korvel_orders', { record: visitOf(luz, [at(own, 9)]) });
  const [records, people] = [
    await pull('patient_records', before[0].nextCursor),
    await pull('customers', before[1].nextCursor),
  ];
  expect(records.changes.map(({ record }) => record?.patient_id)).toEqual([luz]);
  expect(people.changes.map(({ record }) => record?.id)).toEqual([luz]);
});
