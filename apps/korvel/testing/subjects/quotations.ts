import { randomUUID } from 'node:crypto';
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Subject } from '@/apps/korvel/testing/schedule';
import type { TestCloud } from '@/cloud/testing/testCloud';

const load = () => {
  // Without it no paper has a link.
  process.env.EXPO_PUBLIC_WEB_APP_URL ??= 'https://shop.example';
  return {
    ...(require('@/apps/korvel/offline/customers/customerBook') as typeof import('@/apps/korvel/offline/customers/customerBook')),
    ...(require('@/apps/korvel/offline/orders/orderRecords') as typeof import('@/apps/korvel/offline/orders/orderRecords')),
    ...(require('@/apps/korvel/offline/orders/orderState') as typeof import('@/apps/korvel/offline/orders/orderState')),
    ...(require('@/apps/korvel/services/quotations/receivables/plenboAccountingRepository') as typeof import('@/apps/korvel/services/quotations/receivables/plenboAccountingRepository')),
    ...(require('@/apps/korvel/services/quotations/receivables/receivable') as typeof import('@/apps/korvel/services/quotations/receivables/receivable')),
    ...(require('@/apps/korvel/services/quotations/receivables/statementRules') as typeof import('@/apps/korvel/services/quotations/receivables/statementRules')),
    ...(require('@/apps/korvel/services/quotations/issueQuotation') as typeof import('@/apps/korvel/services/quotations/issueQuotation')),
    ...(require('@/apps/korvel/services/quotations/plenboLifecycleRepository') as typeof import('@/apps/korvel/services/quotations/plenboLifecycleRepository')),
    ...(require('@/apps/korvel/services/quotations/plenboQuotationRepository') as typeof import('@/apps/korvel/services/quotations/plenboQuotationRepository')),
    ...(require('@/apps/korvel/services/quotations/quotationNumbers') as typeof import('@/apps/korvel/services/quotations/quotationNumbers')),
    ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
    ...(require('@/apps/korvel/services/support/userFacingErrors') as typeof import('@/apps/korvel/services/support/userFacingErrors')),
  };
};
type Own = ReturnType<typeof load>;

const CUSTOMER = '3d1f7a52-0c4e-4b7a-9e11-5a6b7c8d9e21';

/**
 * Two tablets at farms and the office write, revise, work off and collect the same quotations, while customers answer them: each has
 * one number, one state and one debt in the end, and what the customers have paid is what their statement says.
 */
export function quotations(session: KorvelSession & BranchScope, cloud: TestCloud): Subject<Own> {
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const identity = { ...branch, businessName: 'Green Valley', branchName: 'Main', preparedBy: 'Rosa' };
  const paid = new Map<string, number>();
  /** The prices that customers have agreed to, by quotation: one of them stands. */
  const agreed = new Map<string, number[]>();
  const agree = (id: string, total: number) => agreed.set(id, [...(agreed.get(id) ?? []), total]);
  const oneOf = <T>(list: readonly T[], random: () => number) => list[Math.floor(random() * list.length)];

  const lineOf = (groupId: string, random: () => number) => ({
    id: randomUUID(),
    groupId,
    lineType: 'custom' as const,
    description: 'Feeds',
    sortOrder: 0,
    quantity: Math.ceil(random() * 9),
    finalUnitPrice: Math.ceil(random() * 99_999) / 100,
    discount: { type: 'percent' as const, value: Math.floor(random() * 20) },
  });

  function changed(draft: PlenboQuotation, random: () => number): PlenboQuotation {
    const group = draft.groups[0] ?? {
      id: randomUUID(),
      type: 'equipment',
      name: 'Farm',
      discount: { value: 0 },
      sortOrder: 0,
      lines: [],
    };
    const kept = group.lines.length > 1 && random() < 0.3 ? group.lines.slice(1) : group.lines;
    const lines = [...kept, lineOf(group.id, random)];
    const documentDiscount = { type: 'fixed' as const, value: Math.floor(random() * 5) };
    return { ...draft, documentDiscount, groups: [{ ...group, lines }, ...draft.groups.slice(1)] };
  }

  /** Answers a quotation by the code on the paper, whatever the tablets are doing. */
  async function answerByLink(random: () => number) {
    const links = await cloud.sql<{ token: string; id: string }>(
      "select record ->> 'token' as token, record ->> 'recordId' as id from korvel_public_links order by id",
    );
    const link = oneOf(links, random);
    if (!link) return;
    const page = await cloud.device().rpc('plenbo_public_quotation_lookup', { p_token: link.token });
    if (page.data?.status !== 'open') return;
    const isYes = random() < 0.7;
    const answer = { p_token: link.token, p_issue: page.data.issue, p_name: 'Ben Cruz', p_notes: 'Too dear' };
    const taken = await cloud
      .device()
      .rpc('plenbo_public_quotation_respond', { ...answer, p_decision: isYes ? 'accepted' : 'rejected' });
    if (isYes && taken.data === true) agree(link.id, page.data.amount);
  }

  async function work(own: Own, random: () => number) {
    const { plenboQuotationRepository: quotes, plenboLifecycleRepository: lifecycle } = own;
    const { plenboAccountingRepository: accounts } = own;
    const chance = random();
    if (chance < 0.1) return answerByLink(random);
    if (chance < 0.12) {
      await accounts.createManualReceivable({
        ...branch,
        customerId: CUSTOMER,
        amount: Math.ceil(random() * 900),
      });
      return;
    }
    const known = await own.orders.find(branch, { order: 'id' });
    const draft = own.quotationOf(oneOf(known, random));
    if (!draft || chance < 0.2) {
      await quotes.saveDraft(changed(quotes.newDraft(branch, { customerId: CUSTOMER }), random));
      return;
    }
    const next = random();
    switch (draft.status) {
      case 'draft':
      case 'revision_draft':
        if (next < 0.15 && draft.status === 'revision_draft') await lifecycle.keepEarlierPaper(draft);
        else if (next < 0.5) await quotes.saveDraft(changed(draft, random), draft);
        else await own.issueQuotation({ draft, before: draft, identity });
        return;
      case 'accepted':
      case 'partially_converted':
      case 'converted': {
        const receivable = await accounts.getReceivable(draft);
        if (next < 0.15) {
          const job = oneOf((await lifecycle.getLifecycle(branch, draft.id)).jobOrders, random);
          const steps = ['scheduled', 'in_progress', 'completed', 'closed'] as const;
          if (job) await lifecycle.moveJobOrder(job, oneOf(steps, random) ?? 'completed');
        } else if (next < 0.35 && draft.status !== 'converted') {
          const lines = draft.groups.flatMap((group) => group.lines.map(({ id }) => id));
          await lifecycle.convertToJobOrder({ draft, scope: 'lines', selectedLineIds: lines.slice(0, 1) });
        } else if (next < 0.4) await lifecycle.cancel(draft, 'Not needed');
        else if (next < 0.42 && receivable) await accounts.cancelReceivable(draft, 'Let go');
        else if (next < 0.5) await accounts.linkQuotationReceivable(draft);
        else if (next < 0.6 && receivable) {
          const type = random() < 0.5 ? 'credit' : 'adjustment';
          await accounts.recordEntry(draft, { type, amount: Math.ceil(random() * 90), notes: 'Torn bag' });
        } else if (receivable && receivable.remainingBalance > 0) {
          const key = randomUUID();
          const amount = Math.min(receivable.remainingBalance, Math.ceil(random() * 50_000) / 100);
          const parts = [{ amount, method: 'cash' as const }];
          await accounts.recordPayments(draft, parts, key);
          paid.set(key, amount);
          await accounts.recordPayments(draft, parts, key);
        }
        return;
      }
      case 'cancelled':
        return;
      default:
        if (next < 0.4) await lifecycle.beginRevision(draft, 'Other prices');
        else if (next < 0.6) await lifecycle.markSent(draft, 'device_email');
        else if (draft.status !== 'rejected') {
          await lifecycle.acceptInternal({ draft, method: 'manual', acceptedName: 'Ben Cruz' });
          agree(draft.id, draft.totals.grandTotal);
        }
    }
  }

  /** Sums of a ledger end a hair beside zero. */
  const money = (amount: number) => (Math.round(amount * 100) / 100 + 0).toFixed(2);
  const paidText = (amount: number) => `paid ${money(amount)}`;

  return {
    load,
    async open(own) {
      await own.enterWorkplace(session);
      if (await own.customers.get(branch, CUSTOMER)) return;
      const customer = { id: CUSTOMER, businessId, customerName: 'Ana', status: 'active' as const };
      await own.customers.save([{ ...customer, createdAt: '2026-12-01T00:00:00.000Z', updatedAt: '' }]);
    },
    async act(own, random) {
      if (random() < 0.2) await own.refillQuotationNumbers(branch);
      await work(own, random).catch((error: unknown) => {
        // Somebody who comes too late is told so.
        if (!(error instanceof own.UserActionError)) throw error;
      });
    },
    async read(own) {
      const found = await own.orders.find(branch, { order: 'id' });
      const states = found.map((order) => ({
        order,
        state: own.readOrder(order),
        quotation: own.quotationOf(order),
      }));
      return [
        ...states.map(({ order, quotation, state: { balance } }) =>
          [order.id, quotation?.quotationNumber, quotation?.status, money(balance)].join(' '),
        ),
        ...states.flatMap(({ order, state: { paper } }) =>
          paper?.acceptance ? `${order.id} agreed ${money(paper.quotation.totals.grandTotal)}` : [],
        ),
        // Money alone: a credit pays, too.
        paidText(found.flatMap((order) => order.payments).reduce((sum, { amount }) => sum + amount, 0)),
        `owed ${money(states.reduce((sum, { state: { debt, balance } }) => sum + (debt ? balance : 0), 0))}`,
      ];
    },
    async expected(own) {
      const found = await own.orders.find(branch, { order: 'id' });
      const numbers = found.flatMap((order) => own.quotationOf(order)?.quotationNumber ?? []);
      if (new Set(numbers).size < numbers.length) throw new Error(`Given twice: ${numbers.sort()}`);
      const owed = found.map((order) => own.receivableOf(order));
      const entries = owed.flatMap((receivable) => receivable?.ledger ?? []);
      const statement = own.projectStatement(entries, '2020-01-01', '2099-12-31');
      if (!own.reconcileStatement(statement)) throw new Error('The statement does not add up.');
      return [
        ...found.map((order, index) => {
          const { quotationNumber, status } = own.quotationOf(order) ?? {};
          const balance = (owed[index]?.ledger ?? []).reduce((sum, { amount }) => sum + amount, 0);
          return [order.id, quotationNumber, status, money(balance)].join(' ');
        }),
        ...found.flatMap((order) => {
          const total = own.quotationOf(order)?.totals.grandTotal;
          const stands = agreed.get(order.id)?.find((price) => price === total);
          return agreed.has(order.id)
            ? `${order.id} agreed ${stands === undefined ? 'to none of it' : money(stands)}`
            : [];
        }),
        paidText([...paid.values()].reduce((sum, amount) => sum + amount, 0)),
        `owed ${money(statement.closingBalance)}`,
      ];
    },
  };
}
