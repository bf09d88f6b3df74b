import { randomUUID } from 'node:crypto';
import type { Shop } from '@/cloud/testing/openShop';
import type { TestCloud } from '@/cloud/testing/testCloud';

/** A sale as a till sends it, paid in cash. */
export const saleOf = ({ business, branch }: Shop, total: number, changes: object = {}) => {
  const id = randomUUID();
  const at = new Date().toISOString();
  return {
    id,
    businessId: business,
    branchId: branch,
    receiptNumber: id,
    idempotencyKey: id,
    status: 'completed',
    subtotal: total,
    discountTotal: 0,
    taxTotal: 0,
    total,
    items: [{ lineTotal: total }],
    payments: [{ method: 'cash', amount: total }],
    createdAt: at,
    updatedAt: at,
    ...changes,
  };
};

/** The cloud has to take it. */
export async function sell({ device }: Shop, sale: object, p_refunds: object[] = []): Promise<void> {
  const { data } = await device
    .rpc('korvel_sync_pos_batch', { p_transactions: [sale], p_refunds })
    .throwOnError();
  expect(data.failures).toEqual([]);
}

/** Adds a row past the app. Answers its id. */
export async function add({ device, business, branch }: Shop, table: string, row: object): Promise<string> {
  const id = randomUUID();
  const place = { business_id: business, branch_id: branch };
  await device
    .from(table)
    .insert({ id, ...place, ...row })
    .throwOnError();
  return id;
}

/** The lines of the owner's list, which is empty from then on. */
export async function takeDoubts(cloud: TestCloud, { branch }: Shop): Promise<string[]> {
  const lines = await cloud.sql<{ why: string; amount: number }>(
    `select coalesce(nullif(record ->> 'kind', 'sales'), record ->> 'why') as why, (record -> 'amount')::float as amount
     from korvel_to_look_at where branch_id = '${branch}' order by 1, 2`,
  );
  await cloud.sql(`delete from korvel_to_look_at where branch_id = '${branch}'`);
  return lines.map(({ why, amount }) => `${why} ${amount}`);
}

/** A cashier hands over an empty drawer: whatever it sold was told of by then. */
export const handOver = (cashier: Shop, posUnitId = 'till'): Promise<string> =>
  add(cashier, 'korvel_remittances', {
    status: 'pending_owner_approval',
    record: {
      coveredTransactions: [],
      shift: { posUnitId },
      expectedCash: 0,
      actualRemittance: 0,
      difference: 0,
      remittedAt: new Date().toISOString(),
    },
  });
