import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { type Subject, unlessBehind } from '@/apps/korvel/testing/schedule';
import { paidTwice } from './paidTwice';

const load = () => ({
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/sales/salesHistory') as typeof import('@/apps/korvel/services/sales/salesHistory')),
  ...(require('@/apps/korvel/offline/cash/cashLedger') as typeof import('@/apps/korvel/offline/cash/cashLedger')),
  ...(require('@/apps/korvel/services/cash/cashDrawerService') as typeof import('@/apps/korvel/services/cash/cashDrawerService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
});

const PRICE = 10.1;
const productId = '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f10';

/** Sales of one piece each, some of them voided: receipts, stock and drawers have to tell the same. */
export function sales(session: KorvelSession & BranchScope): Subject<ReturnType<typeof load>> {
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const states = new Map<string, 'completed' | 'voided'>();
  return {
    load,
    isToldWhole: true,
    async open(own) {
      await own.enterWorkplace(session);
    },
    async act(own, random) {
      const known = await own.salesLedger.find(branch, { order: 'id' });
      const sale = known[Math.floor(random() * known.length)];
      if (sale && random() < 0.25) {
        if (sale.status !== 'completed') return;
        const voided = await unlessBehind(own.voidSale(sale, 'Wrong', approvedBy('Nena')));
        if (voided && sale.idempotencyKey) states.set(sale.idempotencyKey, 'voided');
        return;
      }
      const key = `sale ${states.size}`;
      const request = {
        ...branch,
        sessionContext: session,
        branchName: 'Main',
        items: [{ name: 'Rice', price: PRICE, qty: 1, catalogItemId: productId, productId }],
        payments: [{ method: 'cash' as const, amount: PRICE }],
        subtotal: PRICE,
        discountTotal: 0,
        taxTotal: 0,
        total: PRICE,
        idempotencyKey: key,
        tenderContext: { settlementKey: key, online: false, receiptPrefix: 'or' },
      };
      await own.settleLocal(request);
      states.set(key, 'completed');
    },
    async read(own) {
      const found = await own.salesLedger.find(branch);
      const [level] = await own.summedLevels(branch, [{ productId }]);
      const drawers = await own.cashDrawerService.listBranchDrawers(businessId, branchId);
      const cash = drawers.reduce((sum, { expectedCash }) => sum + Math.round(expectedCash * 100), 0);
      const { count, total, voidCount } = await own.summarizePeriod(branch, {});
      return [
        `${count} sold for ${Math.round(total * 100)} centavos, ${voidCount} voided`,
        `${new Set(found.map(({ receiptNumber }) => receiptNumber)).size} receipts`,
        `${level?.quantity ?? 0} in stock`,
        `${cash} centavos`,
        ...found.map(({ idempotencyKey, status }) => `${idempotencyKey} ${status}`).sort(),
      ];
    },
    async expected(own) {
      const sold = [...states.values()].filter((state) => state === 'completed').length;
      const income = Math.round(sold * PRICE * 100);
      return [
        `${sold} sold for ${income} centavos, ${states.size - sold} voided`,
        `${states.size} receipts`,
        `${0 - sold} in stock`,
        `${income - (await paidTwice(own, branch))} centavos`,
        ...[...states].map(([key, state]) => `${key} ${state}`).sort(),
      ];
    },
  };
}
