import { KORVEL_ROLES } from '@/apps/korvel/offline/session/roles';
import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/learning-center',
  formerly: '/korvel/learn',
  title: 'Support Hub',
  opens: ['learning_hub.view'],
  picture: 'learning_hub',
  opening: 'Connecting support…',
  menu: { icon: 'GraduationCap' },
  linkedFor: KORVEL_ROLES,
});

page({
  route: '/korvel/notifications',
  title: 'Notifications',
  opens: ['notifications.view'],
  picture: 'transactions',
  accent: '#2563EB',
  opening: 'Checking the bulletin board…',
  linkedFor: KORVEL_ROLES,
});
