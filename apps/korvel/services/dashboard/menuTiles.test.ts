import { BUSINESS_VERTICALS, editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { getMenuTiles, tilesOf } from './menuTiles';

test('an owner can open every tile of every vertical', () => {
  for (const edition of BUSINESS_VERTICALS) {
    expect(getMenuTiles(edition, getKorvelPermissions('owner'))).toEqual(tilesOf(edition));
  }
});

test('staff see what they may use, and nothing else', () => {
  const labels = getMenuTiles(editionOf('clinic'), getKorvelPermissions('vertical_operator')).map(
    ({ label }) => label,
  );
  expect(labels).toEqual(['Appointments & Visits', 'Patients', 'Attendance', 'Support Hub']);
});
