import { AuthCallbackScreen } from '@/apps/korvel/screens/session/AuthCallbackScreen';

export default function KorvelAuthCallbackRoute() {
  return <AuthCallbackScreen />;
}
