import { useLocalSearchParams } from 'expo-router';
import { ExpensesScreen } from '@/apps/korvel/screens/purchasing/spending/ExpensesScreen';

export default function KorvelExpensesRoute() {
  const { add } = useLocalSearchParams<{ add?: string }>();
  return <ExpensesScreen key={add} adds={add === '1'} />;
}
