import { useLocalSearchParams } from 'expo-router';
import { CreditScreen } from '@/apps/korvel/screens/customers/CreditScreen';

export default function KorvelCreditRoute() {
  const { add, account } = useLocalSearchParams<{ add?: string; account?: string }>();
  return <CreditScreen key={`${add}:${account}`} adds={add === '1'} accountId={account} />;
}
