import { countNames } from '@/apps/korvel/offline/pos/alikeGoods';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { roundMoney } from '@/platform/values/money';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';
import { creditTransactions } from './creditLedger';
import type { CreditTransaction } from './types';

// A sale writes the same lines on a customer's account, on whichever device.

/** Devices that are apart open the same account, so that a limit counts once. */
export const accountIdOf = ({ branchId }: Pick<BranchScope, 'branchId'>, customerId: string): string =>
  namedUuid('credit account', branchId, customerId);

/** The id of a line follows from its cause, so that devices which enter the same cause write one line. */
export const lineIdOf = (
  accountId: string,
  { type, sourceId }: Pick<CreditTransaction, 'type' | 'sourceId'>,
): string => (sourceId ? namedUuid('credit line', accountId, type, sourceId) : newUuid());

/** How much of what was paid, or is paid back, is owed. */
export const onUtang = ({
  payments,
}: {
  payments: ReadonlyArray<{ method: string; amount: number }>;
}): number =>
  roundMoney(payments.reduce((sum, { method, amount }) => (method === 'utang' ? sum + amount : sum), 0));

const LONGEST_GOODS = 90;

/** The purchase as people remember it weeks later: "Rice ×2, Soap". */
export function debtText({ items, transactionNumber }: SaleTransaction): string {
  const text = countNames(items)
    .map(({ name, quantity }) => (quantity === 1 ? name : `${name} ×${quantity}`))
    .join(', ');
  if (!text) return `POS sale ${transactionNumber}`;
  return text.length > LONGEST_GOODS ? `${text.slice(0, LONGEST_GOODS - 1).trimEnd()}…` : text;
}

/** The cloud counts by the sale what came back of it at other tills. */
export const returnSourceOf = (saleId: string, cause: string): string => `${saleId}:${cause}`;

type Written = Pick<
  CreditTransaction,
  'type' | 'amount' | 'sourceId' | 'description' | 'createdAt' | 'createdBy'
>;

function writtenOf(sale: SaleTransaction, refunds: readonly TransactionRefund[]): Written[] {
  const { id, createdAt, userId, voidReason = '', voidedAt = sale.updatedAt, voidedBy } = sale;
  const charge = { sourceId: id, description: debtText(sale), createdAt, createdBy: userId };
  const lines: Written[] = [{ ...charge, type: 'charge', amount: onUtang(sale) }];
  if (sale.status === 'voided') {
    const back = { sourceId: returnSourceOf(id, 'void'), description: voidReason, createdBy: voidedBy };
    lines.push({ ...back, type: 'return', amount: onUtang(sale), createdAt: voidedAt });
  }
  for (const refund of refunds) {
    const { reason: description, createdBy } = refund;
    const back = { sourceId: returnSourceOf(id, refund.id), description, createdBy };
    const amount = onUtang({ payments: refund.tenderAllocations });
    lines.push({ ...back, type: 'return', amount, createdAt: refund.createdAt });
  }
  return lines.filter(({ amount }) => amount > 0);
}

type RefundsOf = (saleIds: readonly string[]) => Promise<readonly TransactionRefund[]>;

async function debtsOf(
  sales: readonly SaleTransaction[],
  refundsOf: RefundsOf,
): Promise<readonly CreditTransaction[]> {
  const owed = sales.filter((sale) => sale.customerId && onUtang(sale) > 0);
  if (owed.length === 0) return [];
  const refunds = await refundsOf(owed.map(({ id }) => id));
  return owed.flatMap((sale) => {
    const { businessId, branchId, customerId = '', receiptNumber: referenceNumber } = sale;
    const creditAccountId = accountIdOf(sale, customerId);
    const ofSale = refunds.filter(({ transactionId }) => transactionId === sale.id);
    return writtenOf(sale, ofSale).map((line) => ({
      ...line,
      id: lineIdOf(creditAccountId, line),
      businessId,
      branchId,
      customerId,
      creditAccountId,
      sourceType: 'pos_sale' as const,
      referenceNumber,
      updatedAt: line.createdAt,
    }));
  });
}

const knownOf = (lines: readonly CreditTransaction[], together: Together) =>
  creditTransactions.getMany(
    { businessId: lines[0]?.businessId ?? '' },
    lines.map(({ id }) => id),
    together,
  );

/**
 * Writes down the utang of sales that another till has told of, under the same ids, until the cloud brings
 * that till's own lines. Tills tell each other of no utang: without this, a neighbour would have a limit at
 * each of them. Nobody sends these lines.
 */
export async function bookToldDebts(
  sales: readonly SaleTransaction[],
  refundsOf: RefundsOf,
  together: Together,
): Promise<void> {
  const lines = await debtsOf(sales, refundsOf);
  const known = new Set((await knownOf(lines, together)).map(({ id }) => id));
  const missing = lines.filter(({ id }) => !known.has(id));
  if (missing.length === 0) return;
  await creditTransactions.sync.write(
    missing.map((record) => ({ record })),
    together,
  );
  creditTransactions.sync.announce(together);
}

/** Sends the lines that were written down for another till, which is lost, and its own lines with it. */
export async function sendToldDebts(
  sales: readonly SaleTransaction[],
  refundsOf: RefundsOf,
  together: Together,
): Promise<void> {
  const known = await knownOf(await debtsOf(sales, refundsOf), together);
  await creditTransactions.sync.queue(known, false, new Date().toISOString(), together);
}
