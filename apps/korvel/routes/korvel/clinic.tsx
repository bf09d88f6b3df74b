import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { CustomersScreen } from '@/apps/korvel/screens/customers/CustomersScreen';

// Stand-in: medical records have no screen yet; whom the till charges and who owes is on file here.
export default function ClinicRoute() {
  return <CustomersScreen role={useKorvelRole()} />;
}
