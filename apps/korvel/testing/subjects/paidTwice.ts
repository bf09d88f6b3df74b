import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

type Ledgers = Pick<
  typeof import('@/apps/korvel/offline/cash/cashLedger'),
  'drawerCollections' | 'drawerDeductions'
> &
  Pick<typeof import('@/apps/korvel/offline/sales/salesLedger'), 'salesLedger'>;

/**
 * Adds up what tills that were apart have paid back once more for the sales that another had voided already,
 * in centavos.
 */
export async function paidTwice(
  { drawerCollections, drawerDeductions, salesLedger }: Ledgers,
  branch: BranchScope,
): Promise<number> {
  const ofVoids = "source LIKE 'other:void:%'";
  const payouts = [
    ...(await drawerDeductions.find(branch, { where: ofVoids })),
    // Paid by the till that had sold.
    ...(await drawerCollections.find(branch, { where: `${ofVoids} AND cash = 0` })),
  ];
  const voided = await salesLedger.find(branch, { where: "status = 'voided'" });
  return voided.reduce((sum, { id, payments }) => {
    const times = payouts.filter(({ sourceId }) => sourceId === `void:${id}`).length;
    const cash = payments.reduce((all, { method, amount }) => (method === 'cash' ? all + amount : all), 0);
    return sum + Math.max(0, times - 1) * Math.round(cash * 100);
  }, 0);
}
