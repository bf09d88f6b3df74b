import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { LoginActivityScreen } from '@/apps/korvel/screens/session/LoginActivityScreen';

export default function KorvelLoginActivityRoute() {
  return <LoginActivityScreen role={useKorvelRole()} />;
}
