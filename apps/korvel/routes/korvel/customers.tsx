import { useLocalSearchParams } from 'expo-router';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { SendOn } from '@/apps/korvel/components/shell/SendOn';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import { CustomersScreen } from '@/apps/korvel/screens/customers/CustomersScreen';

export default function KorvelCustomersRoute() {
  const { customerId, add, tab, reviewPayment, accountId } =
    useLocalSearchParams<
      Partial<Record<'customerId' | 'add' | 'tab' | 'reviewPayment' | 'accountId', string>>
    >();
  const { hasPatients } = useBusinessWorkspace().vertical;
  const isKnown = useCan('customers.manage');
  const seesEverybody = useCan(clinicRights.everyPatient);
  // A clinic's tablet knows the whole branch: doctors find their own patients where those alone are listed.
  if (hasPatients && !seesEverybody) {
    const patient = customerId ? `?patientId=${encodeURIComponent(customerId)}` : '';
    return isKnown ? <SendOn to={`/korvel/clinic${patient}`} /> : null;
  }
  return (
    <CustomersScreen
      key={[customerId, add, tab, reviewPayment, accountId].join(':')}
      initialTab={tab}
      customerId={customerId}
      reviewPayment={reviewPayment}
      accountId={accountId}
      opensForm={add === '1'}
    />
  );
}
