import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PurchaseOrdersScreen } from '@/apps/korvel/screens/purchasing/PurchaseOrdersScreen';

export default function KorvelPurchaseOrdersRoute() {
  return <PurchaseOrdersScreen role={useKorvelRole()} />;
}
