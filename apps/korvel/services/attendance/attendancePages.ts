import { page } from '@/apps/korvel/services/shell/page';

page({
  route: '/korvel/attendance',
  formerly: '/korvel/marketplace',
  title: 'Attendance',
  opens: ['attendance.view', 'attendance.manage'],
  shares: 'attendance',
  picture: 'attendance',
  tabOf: '/korvel/payroll',
  opening: "Checking who's in…",
  menu: { icon: 'Clock' },
});
