import { LoginActivityScreen } from '@/apps/korvel/screens/session/LoginActivityScreen';

export default function KorvelLoginActivityRoute() {
  return <LoginActivityScreen />;
}
