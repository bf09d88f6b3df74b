import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/reports',
  title: 'Reports',
  opens: ['reports.view'],
  shares: 'reports',
  picture: 'reports',
  opening: 'Crunching the numbers…',
  menu: { icon: 'BarChart2' },
});

page({
  route: '/korvel/timeline',
  title: 'Timeline Audit',
  opens: ['reports.view'],
  shares: 'timeline',
  picture: 'timeline_audit',
  opening: 'Rewinding the day…',
  menu: { icon: 'History' },
});

page({
  route: '/korvel/pos-monitoring',
  title: 'Live Monitoring',
  tabOf: '/korvel/reports',
  opens: ['reports.view'],
  menu: { icon: 'MonitorDot' },
  linkedFor: ['owner', 'super_admin'],
});
