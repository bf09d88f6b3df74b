import { ForgotPasswordScreen } from '@/apps/korvel/screens/session/ForgotPasswordScreen';

export default function KorvelForgotPasswordRoute() {
  return <ForgotPasswordScreen />;
}
