import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { ExpensesScreen } from '@/apps/korvel/screens/purchasing/spending/ExpensesScreen';

export default function KorvelExpensesRoute() {
  const { add } = useLocalSearchParams<{ add?: string }>();
  return <ExpensesScreen key={add} role={useKorvelRole()} adds={add === '1'} />;
}
