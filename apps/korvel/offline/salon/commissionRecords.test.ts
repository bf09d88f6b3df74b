import { forgetBusinessFile, readRows, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import {
  commissionDays,
  commissionReleases,
  commissionRests,
  commissionReturns,
  type SalonCommission,
  salonCommissions,
} from './commissionRecords';

const branch = { businessId: 'shop', branchId: 'main' };
const at = '2026-06-01T09:00:00+08:00';
const head = (id: string) => ({ ...branch, id, updatedAt: '', employeeId: 'ana' });

const earned = (id: string, calculatedAmount: number): SalonCommission => ({
  ...head(id),
  serviceId: 'cut',
  serviceName: 'Haircut',
  servicePrice: 300,
  quantity: 1,
  employeeName: 'Ana',
  assignmentRole: 'main',
  commissionMode: 'fixed',
  calculatedAmount,
  earnedAt: at,
});
const release = (id: string, paid: Record<string, number>) => ({
  ...head(id),
  employeeName: 'Ana',
  releaseNumber: id,
  paid,
  periodFrom: at,
  periodTo: at,
  totalReleased: 0,
  releasedAt: at,
  releasedBy: 'nena',
});

const steps = {
  earned: () =>
    salonCommissions.save([
      earned('open', 33.35),
      earned('half', 0.36),
      earned('paid', 20.1),
      earned('twice', 10),
    ]),
  returned: () => commissionReturns.save([{ ...head('back'), commissionId: 'half', share: 0.5, at }]),
  released: () =>
    commissionReleases.save([
      release('one', { paid: 20.1, twice: 10 }),
      release('two', { twice: 10, open: null as never }),
    ]),
};
const orders: Array<Array<keyof typeof steps>> = [
  ['earned', 'returned', 'released'],
  ['released', 'returned', 'earned'],
  ['returned', 'earned', 'released'],
];

const expectWhatIsLeft = async () => {
  const rests = await commissionRests('shop', 'ana', ['2026-06-01']);
  expect(rests.map(({ id, rest, isReturned }) => [id, rest, isReturned])).toEqual([
    ['half', 0.18, 1],
    ['open', 33.35, 0],
    ['paid', 0, 0],
    ['twice', -10, 0],
  ]);
  expect(await commissionDays('shop', ['ana', 'bea'])).toEqual([
    { employee: 'ana', day: '2026-06-01', services: 2, amount: 23.53 },
  ]);
  const open = await readRows<{ id: string }>('SELECT id FROM open_commissions ORDER BY id', []);
  expect(open.map(({ id }) => id)).toEqual(['half', 'open', 'twice']);
};

test.each(orders)(
  'as much is left of commissions when a device hears first of what was %s, then %s, then %s',
  async (...order) => {
    for (const step of order) await steps[step]();
    await expectWhatIsLeft();
  },
);

test('a file from before the list of open commissions gets it, and keeps it in step', async () => {
  await steps.earned();
  await steps.released();
  await writeTogether(async ({ sql }) => {
    const triggers = await sql.all<{ name: string }>(
      "SELECT name FROM sqlite_schema WHERE type = 'trigger' AND name LIKE 'open_commissions%'",
    );
    for (const { name } of triggers) await sql.run(`DROP TRIGGER ${name}`);
    for (const table of ['open_commissions', 'released_commissions']) await sql.run(`DROP TABLE ${table}`);
  });
  forgetBusinessFile();
  await steps.returned();
  await expectWhatIsLeft();
});
