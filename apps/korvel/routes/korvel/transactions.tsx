import { useLocalSearchParams } from 'expo-router';
import { TransactionsScreen } from '@/apps/korvel/screens/sales/TransactionsScreen';

const first = (value?: string | string[]) => (Array.isArray(value) ? value[0] : value);

export default function KorvelTransactionsRoute() {
  const { tab, customerId, receipt, sale } = useLocalSearchParams<Record<string, string | string[]>>();
  return (
    <TransactionsScreen
      key={`${tab}:${customerId}:${receipt}:${sale}`}
      initialTab={first(tab)}
      customerId={first(customerId) || undefined}
      receipt={first(receipt)}
      saleId={first(sale)}
    />
  );
}
