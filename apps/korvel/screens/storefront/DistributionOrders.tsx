import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sumsOfWholesale, totalsOfOrder } from '@/apps/korvel/offline/storefront/shopSums';
import type { DistributionOrder } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { distributionService } from '@/apps/korvel/services/storefront/distributionService';
import { formatPeso } from '@/platform/values/money';
import { DistributionOrderDetails } from './DistributionOrderDetails';
import { ShopOrders } from './ShopOrders';

/** Lists what other stores have ordered before the truck comes. */
export const DistributionOrders = ({ branch }: { branch: BranchScope }) => (
  <ShopOrders<DistributionOrder>
    branch={branch}
    shopName="Distribution Store"
    pageOrders={distributionService.pageOrders}
    rowOf={(order) => ({
      title: order.businessName,
      subtitle: `${order.orderNumber} · ${order.customerName}`,
      right: formatPeso(totalsOfOrder(sumsOfWholesale(order)).total),
    })}
    answer={{
      to: 'submitted',
      label: 'Confirm',
      give: (id) => distributionService.setOrderStatus(branch, id, 'confirmed'),
    }}
    Details={DistributionOrderDetails}
    hint="Orders of store owners appear here within seconds."
  />
);
