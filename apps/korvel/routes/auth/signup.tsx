import { SignupScreen } from '@/apps/mirevo/screens/SignupScreen';

export default function PlannerSignupRoute() {
  return <SignupScreen />;
}
