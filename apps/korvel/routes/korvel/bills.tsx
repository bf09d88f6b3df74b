import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { BillsScreen } from '@/apps/korvel/screens/purchasing/spending/BillsScreen';

export default function KorvelBillsRoute() {
  const { add, tab } = useLocalSearchParams<{ add?: string; tab?: string }>();
  return <BillsScreen key={`${add}:${tab}`} role={useKorvelRole()} adds={add === '1'} initialTab={tab} />;
}
