import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { NotificationsScreen } from '@/apps/korvel/screens/notifications/NotificationsScreen';

export default function KorvelNotificationsRoute() {
  return <NotificationsScreen role={useKorvelRole()} />;
}
