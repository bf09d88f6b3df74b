import { Stack } from 'expo-router';

// Stand-in: the planner's tab bar comes with its tabs.
export default function PlannerTabsLayout() {
  return <Stack screenOptions={{ headerShown: false }} />;
}
