import { LoginScreen } from '@/apps/mirevo/screens/LoginScreen';

export default function PlannerLoginRoute() {
  return <LoginScreen />;
}
