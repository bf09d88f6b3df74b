import { useLocalSearchParams } from 'expo-router';
import { ExpensesScreen } from '@/apps/korvel/screens/purchasing/spending/ExpensesScreen';

export default function KorvelExpensesRoute() {
  const { add, expense } = useLocalSearchParams<{ add?: string; expense?: string }>();
  return <ExpensesScreen key={`${add}:${expense}`} adds={add === '1'} expenseId={expense} />;
}
