import {
  inBursts,
  inOne,
  type Notice,
  type NoticeSource,
  stableId,
} from '@/apps/korvel/offline/notifications/notice';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sumsOfWholesale, totalsOfOrder } from '@/apps/korvel/offline/storefront/shopSums';
import {
  type DistributionOrder,
  distributionOrders,
  type OnlineOrder,
  onlineOrders,
} from '@/apps/korvel/offline/storefront/storefrontRecords';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

const MOST = 40;

const noticeOf = (
  order: OnlineOrder | DistributionOrder,
  who: string,
  total: number,
  relatedRoute: string,
): Notice => ({
  id: stableId('shop-order', order.id),
  category: 'sales',
  priority: 'urgent',
  title: fillText('{name} ordered online', { name: who }),
  message: fillText('{order} for {amount} waits for your answer.', {
    order: order.orderNumber,
    amount: formatPeso(total),
  }),
  relatedRoute,
  relatedEntityId: order.id,
  createdAt: order.submittedAt,
  details: { module: 'Online Store' },
  isTask: true,
  subject: who,
});

const newest = { order: 'submitted_at DESC', limit: MOST };

/** What waits for an answer in each of the two shops, under what it is called where there is more than one. */
const shops = [
  {
    several: '{count} online orders wait for you',
    read: async (branch: BranchScope) =>
      (await onlineOrders.find(branch, { where: "status = 'pending_store_approval'", ...newest })).map(
        (order) => noticeOf(order, order.customerName, order.total, '/korvel/online-store?show=orders'),
      ),
  },
  {
    several: '{count} wholesale orders wait for you',
    read: async (branch: BranchScope) =>
      (await distributionOrders.find(branch, { where: "status = 'submitted'", ...newest })).map((order) =>
        noticeOf(
          order,
          order.businessName,
          totalsOfOrder(sumsOfWholesale(order)).total,
          '/korvel/distribution',
        ),
      ),
  },
];

type Tell = (notices: readonly Notice[], titleOf: (count: number) => string) => Notice[];

const tellOfShops = async (branch: BranchScope, tell: Tell): Promise<Notice[]> =>
  (
    await Promise.all(
      shops.map(async ({ several, read }) =>
        tell(await read(branch), (count) => fillText(several, { count })),
      ),
    )
  ).flat();

/** One notice for each shop where somebody waits, however many do. */
export const waitingAtShops = (branch: BranchScope): Promise<Notice[]> =>
  tellOfShops(branch, ([first, ...others], titleOf) => {
    if (!first) return [];
    return [others.length === 0 ? first : inOne(first.id, [first, ...others], titleOf)];
  });

/** A customer who is not answered orders elsewhere. */
export const shopOrderNotices: NoticeSource = {
  for: ['customer_experience.manage', 'store_profile.manage'],
  domains: ['online_store'],
  list: (branch) => tellOfShops(branch, inBursts),
};
