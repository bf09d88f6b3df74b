import { page } from '@/apps/korvel/services/shell/page';

const staff = { title: 'Employees & Payroll', opens: ['payroll.view', 'payroll.manage'] } as const;
page({ ...staff, route: '/korvel/employees', shares: 'employees', tabOf: '/korvel/payroll' });
page({
  ...staff,
  route: '/korvel/payroll',
  shares: 'payroll',
  picture: 'payroll',
  opening: 'Computing the payday…',
  menu: { icon: 'TeamBadge' },
});

page({
  route: '/korvel/roles',
  title: 'Roles',
  opens: ['roles.manage'],
  shares: 'roles',
  picture: 'roles',
  opening: 'Handing out the keys…',
  menu: { icon: 'KeyRound' },
});

page({
  route: '/korvel/login-activity',
  title: 'Login Activity',
  opens: ['roles.manage'],
  shares: 'roles',
  picture: 'timeline_audit',
  menu: { icon: 'LogIn' },
  linkedFor: ['owner', 'super_admin'],
});
