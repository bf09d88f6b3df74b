import { useLocalSearchParams } from 'expo-router';
import { CreditScreen } from '@/apps/korvel/screens/customers/CreditScreen';

export default function KorvelCreditRoute() {
  const { add } = useLocalSearchParams<{ add?: string }>();
  return <CreditScreen key={add} adds={add === '1'} />;
}
