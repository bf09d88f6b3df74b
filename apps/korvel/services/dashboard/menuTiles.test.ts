import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/workspace/businessVerticals';
import { VERTICAL_DASHBOARD_BUTTONS } from '@/apps/korvel/services/workspace/verticalDashboardTiles';
import { getMenuTiles } from './menuTiles';

test('an owner can open every tile of every vertical', () => {
  for (const { id } of BUSINESS_VERTICALS) {
    expect(getMenuTiles(id, getKorvelPermissions('owner'))).toEqual(VERTICAL_DASHBOARD_BUTTONS[id]);
  }
});

test('staff see what they may use, and nothing else', () => {
  const labels = getMenuTiles('clinic', getKorvelPermissions('vertical_operator')).map(({ label }) => label);
  expect(labels).toEqual(['Appointments & Visits', 'Patients', 'Attendance', 'Support Hub']);
});
