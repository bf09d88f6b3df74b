import { SendOn } from '@/apps/korvel/components/shell/SendOn';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { StaffFoodVoucherScreen } from '@/apps/korvel/screens/staffMeals/StaffFoodVoucherScreen';

export default function StaffFoodVoucherRoute() {
  const { vertical } = useBusinessWorkspace();
  return vertical.food ? <StaffFoodVoucherScreen /> : <SendOn to="/korvel/dashboard" />;
}
