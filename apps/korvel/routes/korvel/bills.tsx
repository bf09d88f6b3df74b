import { useLocalSearchParams } from 'expo-router';
import { BillsScreen } from '@/apps/korvel/screens/purchasing/spending/BillsScreen';

export default function KorvelBillsRoute() {
  const { add, tab } = useLocalSearchParams<{ add?: string; tab?: string }>();
  return <BillsScreen key={`${add}:${tab}`} adds={add === '1'} initialTab={tab} />;
}
