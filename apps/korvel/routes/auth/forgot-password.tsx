import { ForgotPasswordScreen } from '@/apps/mirevo/screens/ForgotPasswordScreen';

export default function PlannerForgotPasswordRoute() {
  return <ForgotPasswordScreen />;
}
