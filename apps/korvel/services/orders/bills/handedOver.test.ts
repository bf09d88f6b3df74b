import { sumsOf } from '@/apps/korvel/offline/figures/figures';
import { levelsOf } from '@/apps/korvel/offline/inventory/stockLedger';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { subtotalOf } from '@/apps/korvel/offline/sales/transactionTotals';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { buildTransactionLedger } from '@/apps/korvel/services/sales/rules/transactionLedger';
import { returnGoods, voidSale } from '@/apps/korvel/services/sales/takeBack';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { loadCakeShop, sellCakesAhead } from '@/apps/korvel/testing/cakesPaidAhead';

const branch = { businessId: 'b1', branchId: 'main' };

/** Cakes that come back, or money that the deposit's receipt gives back: what is too much by then, or so much. */
type Step = { cakes: number } | { money: number | 'too much' };

test.each<[deposit: number, steps: Step[]]>([
  [1000, [{ cakes: 2 }, { money: 'too much' }]],
  [1000, [{ cakes: 1 }, { money: 'too much' }, { cakes: 1 }, { money: 'too much' }]],
  [1000, [{ money: 500 }, { cakes: 1 }, { cakes: 1 }, { money: 'too much' }]],
  [950, [{ cakes: 1 }, { money: 'too much' }, { cakes: 1 }, { money: 'too much' }]],
  [400, [{ money: 400 }, { cakes: 2 }]],
])('two cakes of which ₱%d was paid ahead are handed over, and come back: %j', async (deposit, steps) => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner', businessVertical: 'cafe' });
  const productId = `cake ${deposit} ${JSON.stringify(steps)}`;
  const sold = await sellCakesAhead(loadCakeShop(), branch, { productId, customerId: 'luz', deposit });
  const { order, paidAhead, handedOver } = sold;
  for (const step of steps) {
    const sale = await salesLedger.get(branch, 'cakes' in step ? handedOver.id : paidAhead.id);
    const { overpaid = 0 } = (await verticalPosService.getOrder(order)) ?? {};
    const goods =
      'cakes' in step
        ? { quantities: { [sale?.items[0]?.id ?? '']: step.cakes }, restock: true }
        : { quantities: {}, amount: step.money === 'too much' ? overpaid : step.money, restock: false };
    if (!sale) throw new Error('The receipt is gone.');
    const { refund } = await returnGoods(sale, { ...goods, reason: 'Wet' }, approvedBy('Nena'));
    const paper = buildTransactionLedger([sale], [refund]).find(({ status }) => status === 'refunded');
    expect(subtotalOf(paper?.items ?? [])).toBe(refund.amount);
    expect(await verticalPosService.getOrder(order)).toMatchObject({ isOpen: false, balanceDue: 0 });
  }
  expect(await verticalPosService.getOrder(order)).toMatchObject({ overpaid: 0 });
  expect((await levelsOf(branch, [{ productId }]))[0]?.quantity).toBe(5);
  const sums = await sumsOf(branch, {}, ['refunds', `returned:${productId}`, 'ahead', 'uncosted']);
  expect(sums.get('refunds')?.amount).toBe(1000);
  expect(sums.get(`returned:${productId}`)).toMatchObject({ amount: 1000, quantity: 2, cost: 400 });
  // Nothing was earned, and nothing lost.
  expect([sums.get('ahead')?.amount ?? 0, sums.get('uncosted')?.amount ?? 0]).toEqual([0, 0]);
  const sales = await salesLedger.getMany(branch, [paidAhead.id, handedOver.id]);
  expect(sales.map(({ status }) => status)).toEqual(['refunded', 'refunded']);
});

test('who got the deposit back for cakes that were fetched owes it again once the hand-over is voided', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner', businessVertical: 'cafe' });
  const terms = { productId: 'wrong cake', customerId: 'luz', deposit: 1000 };
  const { order, paidAhead, handedOver } = await sellCakesAhead(loadCakeShop(), branch, terms);
  const back = { quantities: {}, amount: 1000, reason: 'Wrong cake', restock: false };
  await returnGoods(paidAhead, back, approvedBy('Nena'));
  await voidSale(handedOver, 'Wrong cake', approvedBy('Nena'));
  expect(await verticalPosService.getOrder(order)).toMatchObject({ isOpen: true, balanceDue: 1000 });
});
