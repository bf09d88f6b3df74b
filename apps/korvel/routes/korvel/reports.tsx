import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { ReportsScreen } from '@/apps/korvel/screens/reports/ReportsScreen';

export default function KorvelReportsRoute() {
  const { tab, customerId, action } =
    useLocalSearchParams<Partial<Record<'tab' | 'customerId' | 'action', string>>>();
  return (
    <ReportsScreen
      key={[tab, customerId, action].join(':')}
      role={useKorvelRole()}
      link={{ tab, customerId, action }}
    />
  );
}
