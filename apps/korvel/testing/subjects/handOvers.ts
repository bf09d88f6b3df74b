import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Subject } from '@/apps/korvel/testing/schedule';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';

const load = () => ({
  ...(require('@/apps/korvel/offline/cash/cashLedger') as typeof import('@/apps/korvel/offline/cash/cashLedger')),
  ...(require('@/apps/korvel/offline/customers/customerBook') as typeof import('@/apps/korvel/offline/customers/customerBook')),
  ...(require('@/apps/korvel/offline/purchasing/spendingRecords') as typeof import('@/apps/korvel/offline/purchasing/spendingRecords')),
  ...(require('@/apps/korvel/services/cash/cashDrawerService') as typeof import('@/apps/korvel/services/cash/cashDrawerService')),
  ...(require('@/apps/korvel/services/cash/cashMovements') as typeof import('@/apps/korvel/services/cash/cashMovements')),
  ...(require('@/apps/korvel/services/cash/tillOfDevice') as typeof import('@/apps/korvel/services/cash/tillOfDevice')),
  ...(require('@/apps/korvel/services/customers/creditService') as typeof import('@/apps/korvel/services/customers/creditService')),
  ...(require('@/apps/korvel/services/remittance/reviewRemittance') as typeof import('@/apps/korvel/services/remittance/reviewRemittance')),
  ...(require('@/apps/korvel/services/remittance/submitRemittance') as typeof import('@/apps/korvel/services/remittance/submitRemittance')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});
type Own = ReturnType<typeof load>;

const BEN = '0b9f5d1e-4c3a-4f7e-8d21-6a5b4c3d2e11';

/**
 * Cash is handed over, with what is missing explained, and decided on at whichever device is near: an expense or utang is in the
 * books as often as the approval behind it holds.
 */
export function handOvers(session: KorvelSession & BranchScope): Subject<Own> {
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };

  async function handOver(own: Own, random: () => number) {
    const { posUnitId } = await own.tillOfDevice(businessId, branchId);
    const drawer = { ...branch, posUnitId: random() < 0.3 ? undefined : posUnitId };
    const { expectedCash } = await own.cashDrawerService.readDrawer(drawer);
    if (expectedCash < 100) return;
    const missing = Math.ceil(random() * 50);
    const type = random() < 0.5 ? ('expense' as const) : ('customer_utang' as const);
    await own.submitRemittance({
      ...drawer,
      idempotencyKey: newUuid(),
      expectedCash,
      actualRemittance: expectedCash - missing,
      recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
      overallReason: 'As it says',
      varianceItems: [{ type, amount: missing, title: 'Ice', details: { customerId: BEN } }],
    });
  }

  async function decide(own: Own, random: () => number) {
    const waiting = (await own.remittances.find(branch, { order: 'id' })).filter(own.canBeDecided);
    const one = waiting[Math.floor(random() * waiting.length)];
    const decision = random() < 0.6 ? 'approve_no_deduction' : 'disapprove_no_remittance';
    if (one) await own.reviewRemittance(businessId, one.id, { decision });
  }

  async function act(own: Own, random: () => number) {
    const chance = random();
    if (chance < 0.35) {
      const { posUnitId } = await own.tillOfDevice(businessId, branchId);
      const amount = 100 + Math.ceil(random() * 900);
      await own.recordCashMovement({ ...branch, posUnitId }, 'in', { amount, remarks: 'Change' });
    } else if (chance < 0.65) await handOver(own, random);
    else await decide(own, random);
  }

  return {
    load,
    async open(own) {
      await own.enterWorkplace(session);
      await own.creditService
        .openAccount({ ...branch, customerId: BEN, customerName: 'Ben', creditLimit: 1e6 })
        .catch(() => undefined);
    },
    act: (own, random) =>
      act(own, random).catch((refusal: Error) => {
        if (!['UserActionError', 'CashboxChanged', 'WrongFields'].includes(refusal.constructor.name))
          throw refusal;
      }),
    async read(own) {
      const spent = await own.expenses.find(branch, { order: 'id' });
      const account = await own.creditService.accountOf(branch, BEN);
      return [
        ...spent.map(({ id, amount }) => `spent ${id} ${amount}`),
        `Ben owes ${account?.balance ?? 0}`,
        `${(await own.remittances.find(branch, { order: 'id' })).map(({ id, status }) => `${id} ${status}`).join()}`,
      ];
    },
    async expected(own) {
      const all = await own.remittances.find(branch, { order: 'id' });
      const approved = all
        .filter(({ status }) => status === 'approved')
        .flatMap(({ varianceItems }) => varianceItems);
      const spent = approved.filter(({ type }) => type === 'expense');
      const owed = approved.reduce(
        (sum, { type, amount }) => (type === 'customer_utang' ? sum + amount : sum),
        0,
      );
      return [
        ...spent.map(({ id, amount }) => `spent ${namedUuid('remittance expense', id)} ${amount}`).sort(),
        `Ben owes ${owed}`,
        all.map(({ id, status }) => `${id} ${status}`).join(),
      ];
    },
    evidence: {
      onDevice: ['drawer_collections', 'remittances', 'expenses', 'credit_transactions'],
      inCloud: [
        'korvel_drawer_collections',
        'korvel_remittances',
        'korvel_expenses',
        'korvel_credit_transactions',
      ],
    },
  };
}
