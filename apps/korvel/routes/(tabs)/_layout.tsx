import { TabLayout } from '@/apps/mirevo/screens/TabLayout';

export default function PlannerTabsLayout() {
  return <TabLayout />;
}
