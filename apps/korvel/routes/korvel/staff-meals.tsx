import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { SendOn } from '@/apps/korvel/components/shell/SendOn';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { StaffFoodVoucherScreen } from '@/apps/korvel/screens/staffMeals/StaffFoodVoucherScreen';

export default function StaffFoodVoucherRoute() {
  const role = useKorvelRole();
  const { vertical } = useBusinessWorkspace();
  return vertical.food ? <StaffFoodVoucherScreen role={role} /> : <SendOn to="/korvel/dashboard" />;
}
