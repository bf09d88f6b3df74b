import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/cash',
  formerly: '/korvel/remittance',
  title: 'Cashbox',
  opens: ['remittance.submit', 'cash.manage', 'remittance.approve'],
  shares: 'remittance',
  picture: 'cash',
  opening: 'Counting the drawer…',
  menu: { icon: 'Wallet' },
});
