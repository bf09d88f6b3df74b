import { useLocalSearchParams } from 'expo-router';
import { BillsScreen } from '@/apps/korvel/screens/purchasing/spending/BillsScreen';

export default function KorvelBillsRoute() {
  const { add, bill, tab } = useLocalSearchParams<{ add?: string; bill?: string; tab?: string }>();
  return <BillsScreen key={[add, bill, tab].join()} adds={add === '1'} billId={bill} initialTab={tab} />;
}
