import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { VERTICAL_DASHBOARD_BUTTONS } from '@/apps/korvel/services/workspace/verticalDashboardTiles';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { declaredPage } from './declaredPages';

/** In the words of a trade that has no tile for them. */
const ownNames: Partial<Record<BusinessVerticalId, Readonly<Partial<Record<string, string>>>>> = {
  clinic: { '/korvel/customers': 'Patients' },
  resto: { '/korvel/preparation': 'Kitchen Queue' },
  salon: {
    '/korvel/inventory': 'Products & Consumables',
    '/korvel/salon?tab=commissions': 'Services & Commissions',
  },
};

/** The tile that leads to a page; of several, the one that opens it as the route does. */
export function tileOfPage(route: string, vertical: BusinessVerticalId) {
  const tiles = VERTICAL_DASHBOARD_BUTTONS[vertical];
  const page = cleanKorvelRoute(route);
  return (
    tiles.find((tile) => tile.route === route) ?? tiles.find((tile) => cleanKorvelRoute(tile.route) === page)
  );
}

/** What a page is called, on its tile, in the menu, at its head and while it opens: by one name. */
export function pageName(route: string, vertical: BusinessVerticalId): string {
  const page = cleanKorvelRoute(route);
  return (
    ownNames[vertical]?.[route] ?? tileOfPage(route, vertical)?.label ?? declaredPage(page)?.title ?? 'Korvel'
  );
}
