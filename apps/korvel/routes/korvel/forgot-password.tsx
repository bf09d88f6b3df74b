import { useLocalSearchParams } from 'expo-router';
import { ForgotPasswordScreen } from '@/apps/korvel/screens/session/ForgotPasswordScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelForgotPasswordRoute() {
  const params = useLocalSearchParams();
  return <ForgotPasswordScreen email={firstValue(params.email)} />;
}
