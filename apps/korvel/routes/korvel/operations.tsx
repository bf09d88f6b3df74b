import { Redirect } from 'expo-router';
import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { openBills } from '@/apps/korvel/services/editions/shopMenu';

export default function OperationsRoute() {
  const { vertical } = useBusinessWorkspace();
  return vertical.food ? <Redirect href={openBills} /> : <NotAvailableYet meanwhile={vertical.meanwhile} />;
}
