import { page } from '@/apps/korvel/services/shell/page';

export const toLookAtPage = page({
  route: '/korvel/to-look-at',
  title: 'To Look At',
  opens: ['remittance.approve'],
  picture: 'cash',
  menu: { icon: 'SearchCheck', below: '/korvel/cash' },
});
