import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { CustomersScreen } from '@/apps/korvel/screens/customers/CustomersScreen';

export default function KorvelCustomersRoute() {
  const { customerId, add } = useLocalSearchParams<{ customerId?: string; add?: string }>();
  return (
    <CustomersScreen
      key={`${customerId}:${add}`}
      role={useKorvelRole()}
      customerId={customerId}
      opensForm={add === '1'}
    />
  );
}
