import { useLocalSearchParams } from 'expo-router';
import { ReportsScreen } from '@/apps/korvel/screens/reports/ReportsScreen';

export default function KorvelReportsRoute() {
  const { tab, customerId, action } =
    useLocalSearchParams<Partial<Record<'tab' | 'customerId' | 'action', string>>>();
  return <ReportsScreen key={[tab, customerId, action].join(':')} link={{ tab, customerId, action }} />;
}
