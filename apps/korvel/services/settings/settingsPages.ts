import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/settings',
  title: 'Settings',
  opens: ['settings.manage', 'store_profile.manage'],
  opensOnPaper: [quotationRights.manage],
  picture: 'settings',
  opening: 'Tightening the screws…',
  menu: { icon: 'Settings' },
});

page({
  route: '/korvel/receipt-editor',
  title: 'Receipt designer',
  opens: ['settings.manage', 'store_profile.manage'],
  picture: 'settings',
});

page({
  route: '/korvel/accessories',
  title: 'Accessories',
  opens: ['integrations.manage'],
  picture: 'accessories',
  opening: 'Waking up the printer…',
  menu: { icon: 'Printer' },
});

page({
  route: '/korvel/pos-terminals',
  title: 'POS Terminals',
  tabOf: '/korvel/settings',
  opens: ['settings.manage'],
  menu: { icon: 'Tablet' },
});
