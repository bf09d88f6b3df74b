import { screen } from '@testing-library/react-native';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { TeamShell } from './TeamShell';

test.each<[KorvelRole, string, number]>([
  ['owner', 'Employees & Payroll', 5],
  ['cashier', 'Attendance', 0],
])('for a %s the page of attendance is called %s', async (role, title, tabs) => {
  await openScreen(<TeamShell active="attendance" subtitle="Who is here" />, {
    path: '/korvel/attendance',
    role,
  });
  screen.getByRole('heading', { name: title });
  expect(screen.queryAllByRole('tab')).toHaveLength(tabs);
});
