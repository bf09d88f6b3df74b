import { FoodProductionScreen } from '@/apps/korvel/screens/kitchen/production/FoodProductionScreen';

export default function FoodProductionRoute() {
  return <FoodProductionScreen />;
}
