import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { CustomerQueueDisplayScreen } from '@/apps/korvel/screens/kitchen/CustomerQueueDisplayScreen';

export default function CustomerQueueRoute() {
  return <CustomerQueueDisplayScreen role={useKorvelRole()} />;
}
