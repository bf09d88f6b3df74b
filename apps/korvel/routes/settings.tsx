import { SettingsScreen } from '@/apps/mirevo/screens/SettingsScreen';

export default function PlannerSettingsRoute() {
  return <SettingsScreen />;
}
