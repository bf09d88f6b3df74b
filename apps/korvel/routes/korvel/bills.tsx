import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { BillsScreen } from '@/apps/korvel/screens/purchasing/spending/BillsScreen';

export default function KorvelBillsRoute() {
  const { add } = useLocalSearchParams<{ add?: string }>();
  return <BillsScreen key={add} role={useKorvelRole()} adds={add === '1'} />;
}
