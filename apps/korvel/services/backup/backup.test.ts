/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { gunzipSync } from 'node:zlib';
import { branchResetEpochKey } from '@/apps/korvel/offline/sync/branchEpochs';
import { atWrongTime } from '@/apps/korvel/testing/clock';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';
import { type Subject, seeded } from '@/apps/korvel/testing/schedule';
import { sales } from '@/apps/korvel/testing/subjects/sales';
import type { BackupIndex, PiecePlace } from './backupForm';
import { openTestDrive } from './testing/openTestDrive';

type Backup = typeof import('./copyBusiness') &
  typeof import('./restoreBusiness') &
  typeof import('@/apps/korvel/offline/editions/editionRecords') &
  typeof import('@/apps/korvel/offline/employees/staffRecords');
// biome-ignore lint/suspicious/noExplicitAny: what a subject loads is its own affair.
type Own = Backup & Record<string, any>;

const loadBackup = (): Backup => ({
  ...require('./copyBusiness'),
  ...require('./restoreBusiness'),
  ...require('@/apps/korvel/offline/editions/editionRecords'),
  ...require('@/apps/korvel/offline/employees/staffRecords'),
});

let subject: Subject<Own>;
let business: Awaited<ReturnType<typeof openTestBusiness<Own>>>;
const random = seeded(3);

beforeEach(async () => {
  business = await openTestBusiness<Own>({
    load: () => ({ ...(subject.load() as object), ...loadBackup() }) as Own,
    vertical: 'cafe',
  });
  subject = sales(business.session) as unknown as Subject<Own>;
});
afterEach(() => business.end());

async function openTill(before?: TestTill<Own>) {
  const till = await business.openTill(before);
  await subject.open?.(till.own);
  return till;
}
const sell = async (till: TestTill<Own>, times: number) => {
  for (let time = 0; time < times; time += 1) await subject.act(till.own, random);
};
const restoreOn = (
  { own }: TestTill<Own>,
  backup: BackupIndex,
  place: PiecePlace,
  only: { branchId?: string } = {},
) =>
  own.restoreBusiness(backup, place, {
    ...only,
    isInCloud: true,
    isSameTill: true,
    copyBefore: () => own.copyBusiness(backup.businessId, openTestDrive(), { isInCloud: true }),
  });
/** Restores a backup on the till. Its sync rests meanwhile, and begins as after a start. */
async function restore(
  till: TestTill<Own>,
  backup: BackupIndex,
  drive: PiecePlace,
  only?: { branchId?: string },
) {
  till.stopSync();
  await restoreOn(till, backup, drive, only);
  till.startSync(business.session, 'cafe');
}
const tell = (till: TestTill<Own>) => subject.read(till.own);
const sameAs = (till: TestTill<Own>, other: TestTill<Own>) =>
  until(async () => JSON.stringify(await tell(till)) === JSON.stringify(await tell(other)));

test('a device that lost everything has what was sold, also what no cloud has heard of, and goes on from there', async () => {
  const drive = openTestDrive();
  const till = await openTill();
  await sell(till, 10);
  till.setOnline(false);
  await sell(till, 5);
  await till.own.copyBusiness(business.session.businessId, drive);
  drive.pieces.delete([...drive.pieces.keys()][3] ?? '');
  const selling = sell(till, 5);
  const backup = await till.own.copyBusiness(business.session.businessId, drive);
  await selling;
  const other = await openTill();
  other.setOnline(false);
  await restore(other, backup, drive);
  const restored = await tell(other);
  // The backup is of one moment: receipts, stock and drawers tell the same number.
  const sold = Number(/^(\d+) sold/.exec(restored[0] ?? '')?.[1]);
  expect(restored).toContain(`${0 - sold} in stock`);
  other.setOnline(true);
  till.setOnline(true);
  await sameAs(other, till);
  expect(await tell(till)).toEqual(await subject.expected(till.own));
});

test.each([
  { since: 'others have changed', isChangedBeforeSent: false },
  { since: 'the same device changed before it had a line', isChangedBeforeSent: true },
])(
  'what waited in the backup undoes nothing that $since',
  async ({ isChangedBeforeSent }) => {
    const drive = openTestDrive();
    const { businessId } = business.session;
    const [till, other] = [await openTill(), await openTill()];
    const id = randomUUID();
    const latte = { id, businessId, productId: randomUUID(), name: '1', updatedAt: '' };
    const nameOn = async ({ own }: TestTill<Own>) => (await own.menuItems.get({ businessId }, id))?.name;
    const rename = async ({ own }: TestTill<Own>, name: string) => {
      const found = await own.menuItems.get({ businessId }, id);
      if (found) await own.menuItems.save([{ ...found, name }]);
    };
    await till.own.menuItems.save([latte as never]);
    await until(async () => (await nameOn(other)) === '1');
    till.setOnline(false);
    await rename(till, '2');
    const backup = await till.own.copyBusiness(businessId, drive);
    if (isChangedBeforeSent) await rename(till, '3');
    till.setOnline(true);
    await until(async () => (await nameOn(other)) === (isChangedBeforeSent ? '3' : '2'));
    if (!isChangedBeforeSent) await rename(other, '3');
    await until(async () => (await nameOn(till)) === '3');
    await restore(till, backup, drive);
    await until(async () => (await nameOn(till)) === '3');
    await sell(till, 3);
    await sameAs(other, till);
    expect([await nameOn(till), await nameOn(other)]).toEqual(['3', '3']);
  },
  90_000,
);

test('a sale that waits here keeps the date that the backup has for it from the cloud', async () => {
  const drive = openTestDrive();
  const { businessId } = business.session;
  const [till, other] = [await openTill(), await openTill()];
  till.setOnline(false);
  await atWrongTime(24 * 60 * 60_000, () => sell(till, 1));
  const datesOn = async ({ own }: TestTill<Own>): Promise<string[]> =>
    (await own.salesLedger.find({ businessId })).map(({ createdAt }: { createdAt: string }) => createdAt);
  await restore(other, await till.own.copyBusiness(businessId, drive), drive);
  await until(async () => Date.parse((await datesOn(other))[0] ?? '') < Date.now());
  await restore(till, await other.own.copyBusiness(businessId, drive), drive);
  expect(await datesOn(till)).toEqual(await datesOn(other));
});

test('whenever a device dies in a restore, it is as before or as restored, and no number comes twice', async () => {
  const drive = openTestDrive();
  let till = await openTill();
  await sell(till, 10);
  const backup = await till.own.copyBusiness(business.session.businessId, drive);
  /** Lets a restore go on for so many steps, and answers how many it took. */
  async function restoreFor(most: number) {
    till.stopSync();
    let isDone = false;
    void restoreOn(till, backup, drive).then(() => {
      isDone = true;
    });
    let steps = 0;
    for (; steps < most && !isDone; steps += 1) await undefined;
    return { isDone, steps };
  }
  till.stopSync();
  // Waits for the pull that was on its way: the cloud answers in no step of the loop above, which then never ended.
  await restoreOn(till, backup, drive);
  const whole = await restoreFor(Number.POSITIVE_INFINITY);
  let killed = 0;
  for (const part of [0.02, 0.2, 0.5, 0.7, 0.85, 0.93, 1.5]) {
    till.setOnline(false);
    await sell(till, 2);
    const { isDone } = await restoreFor(whole.steps * part);
    if (!isDone) killed += 1;
    till.die();
    till = await openTill(till);
    const expected = JSON.stringify(await subject.expected(till.own));
    await until(async () => JSON.stringify(await tell(till)) === expected).catch(async (error) => {
      expect([part, isDone, await tell(till)]).toEqual([part, isDone, JSON.parse(expected)]);
      throw error;
    });
  }
  expect(killed).toBeGreaterThan(3);
}, 180_000);

test('a backup of before the reset of a branch brings nothing back', async () => {
  const drive = openTestDrive();
  const till = await openTill();
  const { businessId, branchId } = business.session;
  await sell(till, 5);
  const backup = await till.own.copyBusiness(businessId, drive);
  await business.cloud.sql(
    `insert into korvel.branch_reset_epochs values ('${businessId}', '${branchId}', 1)`,
  );
  for (const table of subject.reset?.tables ?? [
    'korvel_transactions',
    'korvel_inventory_movements',
    'korvel_inventory',
  ])
    await business.cloud.sql(`delete from ${table} where branch_id = '${branchId}'`);
  await until(async () => branchResetEpochKey(businessId, branchId) in till.stored());
  await restore(till, backup, drive);
  await until(async () => (await tell(till))[0]?.startsWith('0 sold') ?? false);
});

test('one branch of a backup from before the first pull has all that others sold meanwhile', async () => {
  const drive = openTestDrive();
  const { businessId, branchId } = business.session;
  const [till, other] = [await openTill(), await openTill()];
  const whole = await till.own.copyBusiness(businessId, drive);
  const backup = { ...whole, tables: { ...whole.tables, sync_cursors: [] } };
  await sell(other, 5);
  await sameAs(till, other);
  await restore(till, backup, drive, { branchId });
  await sameAs(till, other).catch(() => undefined);
  expect(await tell(till)).toEqual(await tell(other));
});

test('what no PIN opens is in no backup of a business that a cloud has, and comes back from there', async () => {
  const drive = openTestDrive();
  const { businessId, branchId } = business.session;
  const till = await openTill();
  const id = randomUUID();
  const file = { id, businessId, branchId, address: 'Purok 4, Poblacion', updatedAt: '' };
  await till.own.personnelFiles.save([file as never]);
  await until(async () => (await business.cloud.sql('select from korvel_personnel_files')).length === 1);
  const backup = await till.own.copyBusiness(businessId, drive, { isInCloud: true });
  const texts = [...drive.pieces.values()].map((packed) => gunzipSync(packed).toString());
  expect(texts.filter((text) => text.includes('Purok 4'))).toEqual([]);
  await restore(till, backup, drive);
  await until(async () => Boolean(await till.own.personnelFiles.get({ businessId }, id)));
});
