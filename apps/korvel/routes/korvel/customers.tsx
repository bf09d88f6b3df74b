import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { CustomersScreen } from '@/apps/korvel/screens/customers/CustomersScreen';

export default function KorvelCustomersRoute() {
  const { customerId, add, tab, reviewPayment } =
    useLocalSearchParams<Partial<Record<'customerId' | 'add' | 'tab' | 'reviewPayment', string>>>();
  return (
    <CustomersScreen
      key={[customerId, add, tab, reviewPayment].join(':')}
      role={useKorvelRole()}
      initialTab={tab}
      customerId={customerId}
      reviewPayment={reviewPayment}
      opensForm={add === '1'}
    />
  );
}
