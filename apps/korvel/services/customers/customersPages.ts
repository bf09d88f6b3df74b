import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/customers',
  title: 'Customers',
  opens: ['customers.manage'],
  adds: 'customers.add',
  shares: 'customers',
  picture: 'customer',
  opening: 'Greeting the regulars…',
  menu: { icon: 'Users' },
});

page({
  route: '/korvel/credit',
  title: 'Credit / Utang',
  opens: ['credit.manage'],
  shares: 'credit',
  picture: 'credit',
  opening: 'Opening the utang notebook…',
  menu: { icon: 'CreditCard' },
});

page({
  route: '/korvel/loyalty',
  title: 'Loyalty',
  opens: ['loyalty.manage'],
  picture: 'customer',
  opening: 'Counting loyalty points…',
  menu: { icon: 'Star' },
});

page({
  route: '/korvel/membership',
  title: 'Membership',
  opens: ['membership.manage'],
  picture: 'customer',
  opening: 'Polishing the membership cards…',
  menu: { icon: 'IdCard' },
});
