import { NotificationsScreen } from '@/apps/korvel/screens/notifications/NotificationsScreen';

export default function KorvelNotificationsRoute() {
  return <NotificationsScreen />;
}
