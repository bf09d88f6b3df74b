import { sumOfMoney } from '@/apps/korvel/offline/payroll/payState';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { payRunService } from '@/apps/korvel/services/payroll/payRun';
import { openCloud } from '@/platform/cloud/openCloud';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

interface Left {
  bills: number;
  /** How many kinds lie there. */
  goods: number;
  cash: number;
}

async function unpaidIn(branch: BranchScope): Promise<string | undefined> {
  const { rows, others } = await payRunService.list([branch], await payRunService.openingWindow([branch]));
  for (const [schedule, people] of others) {
    const window = await payRunService.openingWindow([branch], schedule);
    const theirs = await payRunService.list([branch], window);
    rows.push(...theirs.rows.filter(({ employee }) => people.some(({ id }) => id === employee.id)));
  }
  const unpaid = rows.filter(({ due }) => due > 0);
  if (unpaid.length === 0) return undefined;
  const amount = formatPeso(sumOfMoney(unpaid.map(({ due }) => due)));
  return unpaid.length === 1
    ? fillText('1 person is still to be paid {amount}.', { amount })
    : fillText('{count} people are still to be paid {amount}.', { count: unpaid.length, amount });
}

/** Lists in sentences what is still open in a branch: whoever closes it has to settle that. */
export async function leftInBranch({ businessId, branchId }: BranchScope): Promise<string[]> {
  const cloud = await openCloud();
  const [pay, answer] = await Promise.all([
    unpaidIn({ businessId, branchId }).catch(() => undefined),
    cloud?.rpc('korvel_left_in_branch', { p_business_id: businessId, p_branch_id: branchId }),
  ]);
  const { bills = 0, goods = 0, cash = 0 } = (answer?.data ?? {}) as Partial<Left>;
  return [
    pay,
    cash > 0 && fillText('{amount} of cash is still to be handed over.', { amount: formatPeso(cash) }),
    bills === 1 ? '1 bill is unpaid.' : bills > 0 && fillText('{count} bills are unpaid.', { count: bills }),
    goods === 1
      ? '1 product is in stock.'
      : goods > 0 && fillText('{count} products are in stock.', { count: goods }),
  ].filter((sentence): sentence is string => Boolean(sentence));
}
