import { AddTransactionScreen } from '@/apps/mirevo/screens/AddTransactionScreen';

export default function PlannerAddRoute() {
  return <AddTransactionScreen />;
}
