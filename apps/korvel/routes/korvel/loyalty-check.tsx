import { useLocalSearchParams } from 'expo-router';
import { CustomerPassPage } from '@/apps/korvel/screens/customers/CustomerPassPage';

export default function LoyaltyCheckRoute() {
  const { pass = '' } = useLocalSearchParams<{ pass?: string }>();
  return <CustomerPassPage key={pass} token={pass} />;
}
