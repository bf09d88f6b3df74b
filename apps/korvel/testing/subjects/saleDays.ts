import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Subject } from '@/apps/korvel/testing/schedule';
import type { TestCloud } from '@/cloud/testing/testCloud';
import { sales } from './sales';

const modules = () => ({
  ...(require('@/apps/korvel/services/sales/doubtfulDates') as typeof import('@/apps/korvel/services/sales/doubtfulDates')),
  ...(require('@/apps/korvel/services/session/rights/requireRight') as typeof import('@/apps/korvel/services/session/rights/requireRight')),
});

type Sales = ReturnType<typeof sales>;
type Till = ReturnType<Sales['load']> & ReturnType<typeof modules>;

const lineOf = ({ day, total }: { day: string; total: number }) =>
  `${day}: ${Math.round(total * 100)} centavos`;

/** Sales at tills whose clocks are months off, and an owner who says of some days which they were: every day has to have the same. */
export function saleDays(session: KorvelSession & BranchScope, cloud: TestCloud): Subject<Till> {
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const sold: Sales = sales(session);
  const daysOf = async (own: Till) => {
    const query = { where: 'counts', group: 'day', order: 'day' };
    return (
      await own.salesLedger.select<{ day: string; total: number }>(
        'day, total(total) AS total',
        branch,
        query,
      )
    ).map(lineOf);
  };
  return {
    ...sold,
    hoursWrong: 100 * 24,
    load: () => ({ ...sold.load(), ...modules() }),
    async act(own, random) {
      // By a clock that is months ahead, the sign-in of a device without internet has run out.
      if (random() < 0.85 || !(await own.whoMay('remittance.approve'))) return sold.act(own, random);
      const days = await own.doubtfulDays(branch);
      const day = days[Math.floor(random() * days.length)];
      if (day) await own.sayDay(branch, day, random() < 0.5 ? '2026-11-02' : '2026-11-03');
    },
    read: async (own) => [...(await sold.read(own)), ...(await daysOf(own))],
    expected: async (own) => [...(await sold.expected(own)), ...(await daysOf(own))],
    async inCloud() {
      const days = await cloud.sql<{ day: string; total: number }>(
        `select ((sold_at at time zone 'Asia/Manila')::date)::text as day, sum(total)::float as total
         from korvel_transactions where status <> 'voided' group by 1`,
      );
      return days.map(lineOf);
    },
  };
}
