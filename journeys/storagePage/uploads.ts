import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { outboxOf } from '@/apps/korvel/offline/store/outbox';
import { inSlices } from '@/apps/korvel/offline/store/storeDatabase';
import '@/apps/korvel/services/sync/mayUpload';
import { connectRecordKinds } from '@/apps/korvel/services/cloud/recordSync';
import { pauseUploads } from '@/apps/korvel/services/cloud/uploadSignal';
import { openCloud } from '@/platform/cloud/openCloud';
import { newUuid } from '@/platform/values/newUuid';
import { sale } from './growth';

// A till whose sales go to a cloud, beside the bare procedure that takes them in there.

const run = newUuid().slice(0, 5);
let branch = { businessId: '', branchId: '' };

let made = 0;
/** Numbered in the order of their making, as a till does it. */
const newSales = (count: number) =>
  Array.from({ length: count }, (_, index) => {
    made += 1;
    const number = `${String(made).padStart(8, '0')}-${run}`;
    const names = { id: `tx-${number}`, receiptNumber: number, idempotencyKey: `settle:${number}` };
    return { ...sale(index), ...branch, ...names };
  });

async function client() {
  const cloud = await openCloud();
  if (!cloud) throw new Error('The page was served without a cloud.');
  return cloud;
}

async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

const uploads = {
  async open(place: typeof branch, account: { email: string; password: string }) {
    branch = place;
    const { error } = await (await client()).auth.signInWithPassword(account);
    if (error) throw error;
    connectRecordKinds();
  },

  /** Sales that were made without a network go up. */
  async upload(count: number): Promise<number> {
    pauseUploads(true);
    for (const sales of inSlices(newSales(count), 1000)) await salesLedger.save(sales);
    pauseUploads(false);
    const outbox = outboxOf(salesLedger.name);
    return timeOf(async () => {
      // Each flush ends after a while, to let other queues have their turn.
      while ((await outbox?.health())?.pendingCount !== 0) await outbox?.flush();
    });
  },

  async callProcedure(count: number): Promise<number> {
    const cloud = await client();
    const batches = inSlices(newSales(count), salesLedger.options.cloud?.batchSize ?? 100);
    return timeOf(async () => {
      for (const batch of batches) {
        const { data } = await cloud.rpc('korvel_sync_pos_batch', { p_transactions: batch }).throwOnError();
        if (data.failures.length > 0) throw new Error('The cloud refused sales.');
      }
    });
  },
};

export type Uploads = typeof uploads;

Object.assign(globalThis, { uploads });
