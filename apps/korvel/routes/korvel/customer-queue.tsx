import { CustomerQueueDisplayScreen } from '@/apps/korvel/screens/kitchen/CustomerQueueDisplayScreen';

export default function CustomerQueueRoute() {
  return <CustomerQueueDisplayScreen />;
}
