import { creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import { billOfVariance, expenseOfVariance } from '@/apps/korvel/offline/purchasing/approvedVariances';
import { bills, expenses } from '@/apps/korvel/offline/purchasing/spendingRecords';
import { isAllowedHere } from '@/apps/korvel/offline/session/rightsHere';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import { namedUuid } from '@/platform/values/namedUuid';
import type { Remittance } from './types';

/**
 * Two owners who are apart may decide otherwise about one hand-over, and the decision that reaches the cloud first holds. What was
 * booked here with the other one is taken back: its cash is handed over once more, and explained again. What nobody here may take
 * back is left to a device where somebody may.
 */
export async function takeBackBooked(refused: Remittance, together: Together): Promise<void> {
  const { varianceItems: items = [] } = refused;
  if (items.length === 0) return;
  const idsOf = (recordOf: typeof expenseOfVariance | typeof billOfVariance) =>
    items.map((item) => recordOf(item, refused).id);
  for (const [kind, right, ids] of [
    [expenses, 'expenses.delete', idsOf(expenseOfVariance)],
    [bills, 'bills.delete', idsOf(billOfVariance)],
  ] as const) {
    if (!(await isAllowedHere(right))) continue;
    const booked = await kind.getMany(refused, ids, together);
    const known = booked.map(({ id }) => id);
    if (known.length > 0) await kind.remove(refused, known, together);
  }
  if (!(await isAllowedHere('credit.manage', 'credit.edit', 'pos.use'))) return;
  const charges = await creditTransactions.find(
    refused,
    {
      where: `type = 'charge' AND source IN (${placeholders(items.length)})`,
      params: items.map(({ id }) => id),
    },
    together,
  );
  const at = new Date().toISOString();
  const returns = charges.map((charge) => ({
    ...charge,
    id: namedUuid('refused utang', charge.id),
    type: 'return' as const,
    sourceId: `${charge.sourceId}:refused`,
    createdAt: at,
    updatedAt: at,
  }));
  const ids = returns.map(({ id }) => id);
  const before = new Set((await creditTransactions.getMany(refused, ids, together)).map(({ id }) => id));
  await creditTransactions.save(
    returns.filter(({ id }) => !before.has(id)),
    together,
  );
}
