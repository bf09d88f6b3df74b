import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { OnlineOrder } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { acceptOrder } from './acceptOrder';
import { OnlineOrderDetails } from './OnlineOrderDetails';
import { ShopOrders } from './ShopOrders';
import { WAYS } from './shopWords';

/** Lists what customers have ordered: a new order is confirmed with one tap. */
export function OnlineOrders({ branch }: { branch: BranchScope }) {
  const say = useVisibleText();
  return (
    <ShopOrders<OnlineOrder>
      branch={branch}
      shopName="Korvel Online"
      pageOrders={onlineStoreService.pageOrders}
      rowOf={({ customerName, fulfilmentMethod, submittedAt, total }) => ({
        title: customerName,
        subtitle: `${say(WAYS[fulfilmentMethod])} · ${nearTimeText(submittedAt)}`,
        right: formatPeso(total),
      })}
      answer={{
        to: 'pending_store_approval',
        label: 'Accept',
        give: (id) => acceptOrder(branch, id),
      }}
      Details={OnlineOrderDetails}
      hint="Customer orders will appear here in realtime."
    />
  );
}
