import { tilesOf } from '@/apps/korvel/services/dashboard/menuTiles';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
import { getBottomBarItems } from '@/apps/korvel/services/navigation/bottomBar';
import { verticalNavTree } from '@/apps/korvel/services/navigation/navigation';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { filipinoByEnglish } from '@/ui/language/korvelTranslations';

// The law firm's screens belong to an app of their own.
const trades = BUSINESS_VERTICALS.filter(({ id }) => id !== 'lawfirm');

test.each(trades)('in $name a page has one name wherever it is offered, in both languages', (edition) => {
  const menu = verticalNavTree(edition.id).flatMap((entry) =>
    entry.kind === 'link' ? [entry] : entry.children,
  );
  const offered = [...menu, ...tilesOf(edition)];
  expect(offered.filter(({ route, label }) => label !== pageName(route, edition))).toEqual([]);
  // Two pages of one name would be as confusing.
  const routes = new Map(offered.map(({ route, label }) => [label, route]));
  expect(offered.filter(({ route, label }) => routes.get(label) !== route)).toEqual([]);

  const filipino = filipinoByEnglish();
  expect(menu.filter(({ label }) => !filipino.has(label))).toEqual([]);
  const isPart = (whole = '', part = '') => whole.toLowerCase().includes(part.toLowerCase());
  const bar = getBottomBarItems(edition, 'owner', getKorvelPermissions('owner')).filter(
    ({ icon }) => icon !== 'add',
  );
  const strange = bar.filter(
    ({ label, shortLabel }) =>
      !isPart(label, shortLabel) || !isPart(filipino.get(label), filipino.get(shortLabel)),
  );
  expect(
    strange.map(({ label, shortLabel }) => [
      label,
      shortLabel,
      filipino.get(label),
      filipino.get(shortLabel),
    ]),
  ).toEqual([]);
});
