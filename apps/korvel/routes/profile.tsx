import { ProfileScreen } from '@/apps/mirevo/screens/ProfileScreen';

export default function PlannerProfileRoute() {
  return <ProfileScreen />;
}
