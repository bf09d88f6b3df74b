import { lazy, Suspense } from 'react';

// The router loads every layout at its start, also for those who never open the planner.
const TabLayout = lazy(async () => ({
  default: (await import('@/apps/mirevo/screens/TabLayout')).TabLayout,
}));

export default function PlannerTabsLayout() {
  return (
    <Suspense>
      <TabLayout />
    </Suspense>
  );
}
