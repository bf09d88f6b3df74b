import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { FoodProductionScreen } from '@/apps/korvel/screens/kitchen/production/FoodProductionScreen';

export default function FoodProductionRoute() {
  return <FoodProductionScreen role={useKorvelRole()} />;
}
