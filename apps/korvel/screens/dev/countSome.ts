/*
 * Fills a branch with sample cash records: remittances for the past days, then today's drawer, one
 * returned item and a parked bill. countSome runs handOver once per past day and only then touches
 * the current drawer, so the old days are handed over before today's opening balance is set. Each
 * step is awaited and all of them write to the branch passed in. A branch that already holds a
 * remittance is left as it is.
 */
import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { recordCashMovement, recordDeduction } from '@/apps/korvel/services/cash/cashMovements';
import { saveOpenBill } from '@/apps/korvel/services/orders/bills/openBills';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { findPosProduct } from '@/apps/korvel/services/pos/posCatalog';
import { reviewRemittance } from '@/apps/korvel/services/remittance/reviewRemittance';
import { submitRemittance } from '@/apps/korvel/services/remittance/submitRemittance';
import { returnGoods } from '@/apps/korvel/services/sales/takeBack';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { businessDateIn } from '@/platform/values/businessDate';

const DAYS = 5;

async function handOver(branch: BranchScope, day: number) {
  // 21:05 at UTC+8 becomes 13:05 UTC on the same date. The drawer is read as of this moment and
  // the remittance carries the same one.
  const remittedAt = new Date(`${businessDateIn(-day)}T21:05:00+08:00`).toISOString();
  const { expectedCash } = await cashDrawerService.readDrawer(branch, remittedAt);
  // Keeps the short case above zero: with 800 expected, yesterday's remittance reports 750.
  if (expectedCash <= 50) return;
  // ₱50 that nobody can explain wait for the owner since yesterday.
  const isShort = day === 1;
  const { id } = await submitRemittance({
    ...branch,
    idempotencyKey: `look-${day}`,
    expectedCash,
    actualRemittance: isShort ? expectedCash - 50 : expectedCash,
    recipient: { destination: 'owner', recipientName: 'Aling Nena', location: 'Poblacion' },
    remittedAt,
    overallReason: isShort ? 'Hindi ko po alam kung saan napunta.' : undefined,
    varianceItems: isShort
      ? [{ type: 'unresolved_shortage', amount: 50, title: 'Unresolved cash shortage' }]
      : [],
  });
  // Yesterday's short remittance skips this approval, so it stays unreviewed.
  if (!isShort) await reviewRemittance(branch.businessId, id, { decision: 'approve_no_deduction' });
}

/** The cash of a week, and a day under way: change in the drawer, ice paid from it, goods that came back, a parked sale. */
export async function countSome(branch: BranchScope, goods: readonly CatalogItem[]): Promise<void> {
  if ((await remittances.count(branch)) > 0) return;
  // Goes from five days ago to yesterday, so earlier remittances exist before the next drawer is
  // read.
  for (let day = DAYS; day > 0; day -= 1) await handOver(branch, day);
  await cashDrawerService.setOpeningBalance(branch, 1000);
  await recordCashMovement(branch, 'in', { amount: 200, remarks: 'Barya' });
  const ice = { sourceType: 'expense', label: 'Yelo', paymentMethod: 'cash', amount: 45 } as const;
  await recordDeduction({ ...branch, ...ice });

  const [sale] = await salesLedger.find(branch, {
    where: "status = 'completed'",
    order: 'created_at DESC',
    limit: 1,
  });
  // Without a completed sale the list is empty, line is undefined and the return is skipped.
  const [line] = sale?.items ?? [];
  if (sale && line) {
    await returnGoods(
      sale,
      { quantities: { [line.id]: 1 }, reason: 'Sira ang balot', restock: false },
      approvedBy('Nena'),
    );
  }
  // A law office begins with an empty shelf.
  if (goods.length === 0) return;
  const cart = createPosCart(branch.businessId);
  // Takes positions 2, 3 and 4, so at most three products; one that the till cannot find is left
  // out.
  for (const { productId } of goods.slice(2, 5)) {
    const product = await findPosProduct(branch, productId);
    if (product) cart.addProduct(product);
  }
  await saveOpenBill(cart, { ...branch, businessVertical: 'retail' }, {});
}
