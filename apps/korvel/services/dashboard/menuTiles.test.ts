import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { BUSINESS_VERTICALS, editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { isComing } from '@/apps/korvel/services/navigation/comingPages';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { getMenuTiles, tilesOf } from './menuTiles';

test('an owner can open every tile of every vertical that leads to a page', () => {
  for (const edition of BUSINESS_VERTICALS) {
    expect(getMenuTiles(edition, getKorvelPermissions('owner'))).toEqual(
      tilesOf(edition).filter(({ route }) => !isComing(route)),
    );
  }
});

/** Whoever builds one of these pages gives Home its tile back. */
test('Home leaves out the pages that are still to come, and no others', () => {
  const folder = join(__dirname, '../../routes/korvel');
  const files = readdirSync(folder).filter((file) => file.endsWith('.tsx'));
  const isEmpty = (file: string) => readFileSync(join(folder, file), 'utf8').includes('<NotAvailableYet />');
  const routeOf = (file: string) => `/korvel/${file.replace('.tsx', '')}`;
  expect(files.map(routeOf).filter(isComing)).toEqual(files.filter(isEmpty).map(routeOf));
});

test('staff see what they may use, and nothing else', () => {
  const labels = getMenuTiles(editionOf('clinic'), getKorvelPermissions('vertical_operator')).map(
    ({ label }) => label,
  );
  expect(labels).toEqual(['Appointments & Visits', 'Patients', 'Attendance', 'Support Hub']);
});
