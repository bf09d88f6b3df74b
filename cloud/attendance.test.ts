/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

let cloud: TestCloud;
let owner: Shop;
let cashier: Shop;
let ana: string;

beforeAll(async () => {
  cloud = await TestCloud.start();
  owner = await openShop(cloud, 'Tindahan ni Nena');
  cashier = await hire(cloud, owner, 'cashier');
  const [employee] = await cloud.sql<{ id: string }>(
    `update korvel_employees set full_name = 'Ana', shift_start = '08:00', shift_end = '17:00'
     where user_account_id = '${cashier.user}' returning id`,
  );
  // The id comes from the updated row. An empty string here means that no employee belongs to the
  // cashier's account.
  ana = employee?.id ?? '';
});
afterAll(() => cloud.stop());

const HOUR = 3_600_000;
/**
 * A negative span gives a time in the future: ago(-72 * HOUR) is three days ahead.
 */
const ago = (ms: number) => new Date(Date.now() - ms).toISOString();
/**
 * Moves the time by eight hours and reads the UTC date, which gives the calendar day at +08:00
 * whatever the zone of the test machine. 17:00 UTC on 1 January becomes 01:00 on 2 January, so the
 * day is the 2nd.
 */
const dayOf = (at: string) => new Date(Date.parse(at) + 8 * HOUR).toISOString().slice(0, 10);

/** Sends a clock action, and answers what the cloud keeps of it, or why it keeps nothing. */
async function clock(who: Shop, at: string, changes: object = {}, sentAt = ago(0)) {
  const id = randomUUID();
  // The name is wrong on purpose: the tests expect "Ana" back, from the employee's record. The
  // changes are spread last, so a test can replace any field, also the day that is worked out
  // here.
  const entry = {
    branch_id: owner.branch,
    employee_id: ana,
    employee_name: 'Somebody',
    date: dayOf(at),
    action: 'checked_in',
    at,
    attendance_type: 'manual',
    created_at: at,
    updated_at: at,
    ...changes,
  };
  // Both sends use the same id and the same entry, which is what makes the second one a repeat and
  // not a new action.
  const send = () =>
    who.device.rpc('korvel_record_attendance', {
      p_business_id: owner.business,
      p_entries: [{ id, changes: entry }],
      p_sent_at: sentAt,
    });
  // A refusal is answered as its bare code, such as 42501, PostgreSQL's code for insufficient
  // privilege, and is not sent again.
  const { error } = await send();
  if (error) return error.code;
  // The answer was lost, so the same action comes again.
  expect((await send()).error).toBeNull();
  // The day is read as text, so it can be compared with the string that dayOf gives.
  const [kept] = await cloud.sql(
    `select employee_name, date::text, shift_start, arrived_late, sent_by::text
     from korvel_attendance_entries where id = '${id}'`,
  );
  return kept;
}

test('hours that the cloud could not see happen arrive and say so, and nobody gives themselves another day or shift', async () => {
  // The shift start is 08:00 from the employee's record, although the first call sends 11:00.
  const fresh = { employee_name: 'Ana', arrived_late: false, sent_by: cashier.user, shift_start: '08:00' };
  expect(await clock(cashier, ago(0), { shift_start: '11:00' })).toMatchObject(fresh);
  expect(await clock(cashier, ago(2 * HOUR))).toMatchObject({ arrived_late: true });
  // A phone that was offline for two days.
  expect(await clock(cashier, ago(48 * HOUR))).toMatchObject({
    arrived_late: true,
    date: dayOf(ago(48 * HOUR)),
  });
  // The sender's own claims about the day and about being late on arrival must not win over what
  // the cloud works out.
  expect(await clock(cashier, ago(0), { arrived_late: false, date: '2026-01-05' })).toMatchObject({
    date: dayOf(ago(0)),
  });
  // A time three days ahead is kept under today's date.
  expect(await clock(cashier, ago(-72 * HOUR))).toMatchObject({ date: dayOf(ago(0)) });
  expect(await clock(cashier, ago(0), { employee_id: randomUUID() })).toBe('42501');
  // Clocked on this device before the owner logged out, without a network.
  expect(await clock(cashier, ago(HOUR), { employee_id: owner.user })).toMatchObject({ arrived_late: true });
  expect(await clock(cashier, ago(0), { action: 'edited', changes: { timeIn: '05:00' } })).toBe('42501');
});

test('hours of a till with an empty clock are on the day on which they were worked', async () => {
  // The till's clock stands in 2010, but the distance between its two times still holds: worked at
  // 00:10 and sent at 08:10 is eight hours ago. The cloud is expected to count those eight hours
  // back from its own time.
  const [from, to] = ['2010-01-01T00:10:00.000Z', '2010-01-01T08:10:00.000Z'];
  const kept = await clock(cashier, from, {}, to);
  expect(kept).toMatchObject({ date: dayOf(ago(8 * HOUR)), arrived_late: true });
});

test("an owner's till is believed, but for a clock that was set back; nobody else is about their own hours", async () => {
  const manager = await hire(cloud, owner, 'branch_sales_manager');
  const [own] = await cloud.sql<{ id: string }>(
    `select id from korvel_employees where user_account_id = '${manager.user}'`,
  );
  // The same manager, two hours back both times: believed about Ana, but marked as arrived late
  // about their own hours.
  expect(await clock(manager, ago(2 * HOUR))).toMatchObject({ arrived_late: false });
  expect(await clock(manager, ago(2 * HOUR), { employee_id: own?.id })).toMatchObject({ arrived_late: true });
  expect(await clock(owner, ago(2 * HOUR))).toMatchObject({ arrived_late: false });
  // The owner's till says that it sends an hour before the cloud receives it, so its clock is
  // behind and the entry is marked even for an owner.
  expect(await clock(owner, ago(HOUR), {}, ago(HOUR))).toMatchObject({ arrived_late: true });
});

test('whoever helps out in a second branch is paid for each hour once', async () => {
  const branch = randomUUID();
  await cloud.sql(`insert into public.korvel_branches (id, business_id, branch_name)
    values ('${branch}', '${owner.business}', 'Second')`);
  // The zone is written out, so these hours do not depend on the machine that runs the test.
  const at = (time: string) => `2026-03-02T${time}:00+08:00`;
  await clock(owner, at('08:00'));
  await clock(owner, at('12:00'), { action: 'checked_out' });
  await clock(owner, at('13:00'), { branch_id: branch });
  await clock(owner, at('17:00'), { branch_id: branch, action: 'checked_out' });
  // The query names neither employee nor branch, so this day must not be used by another test of
  // the file. Two sheets of four hours are expected, with the break from 12:00 to 13:00 in
  // neither.
  const sheets = await cloud.sql(
    `select korvel.clock_time(time_in) as "from", korvel.clock_time(time_out) as "to" from korvel_attendance_records
     where attendance_date = '2026-03-02' order by 1`,
  );
  expect(sheets).toEqual([
    { from: '08:00', to: '12:00' },
    { from: '13:00', to: '17:00' },
  ]);
});

test('a shift says how late somebody may come and be on time', async () => {
  const shift = { kind: 'shift', active: true, startTime: '09:00', endTime: '18:00', graceMinutes: 15 };
  await cloud.sql(`insert into public.korvel_hr_records (id, business_id, branch_id, record, updated_at)
    values ('${randomUUID()}', '${owner.business}', '${owner.branch}', '${JSON.stringify(shift)}', now())`);
  const came = { shift_start: '09:00', shift_end: '18:00' };
  // With 15 minutes of grace from 09:00, 09:15 is still on time and 09:16 is late. The third day
  // starts at 08:00, which is not the start of the recorded shift, so its grace does not help and
  // six minutes are already late.
  await clock(owner, '2026-03-03T09:15:00+08:00', came);
  await clock(owner, '2026-03-04T09:16:00+08:00', came);
  await clock(owner, '2026-03-05T08:06:00+08:00', { shift_start: '08:00', shift_end: '17:00' });
  const sheets = await cloud.sql<{ status: string }>(
    `select status from korvel_attendance_records
     where attendance_date between '2026-03-03' and '2026-03-05' order by attendance_date`,
  );
  expect(sheets.map(({ status }) => status)).toEqual(['present', 'late', 'late']);
});
