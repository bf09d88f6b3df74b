import type { Edition } from '@/apps/korvel/services/editions/edition';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/navigation/routeRights';
import { pagePicture } from '@/apps/korvel/services/navigation/routeVisuals';
import type { MenuPicture } from '@/apps/korvel/services/shell/menuPictures';

/** A tile of the home page. The route may carry a query that picks a tab of its screen. */
export interface DashboardButton {
  label: string;
  route: string;
  icon?: MenuPicture;
  /** Says what the button is for. */
  hint?: string;
}

/** The law firm's screens belong to an edition of their own. */
export const hasScreen = ({ route }: DashboardButton): boolean => !route.startsWith('/tovani/');

export const tilesOf = (edition: Edition): readonly DashboardButton[] =>
  edition.menu.tiles.map((route) => ({
    label: pageName(route, edition),
    route,
    icon: pagePicture(route, edition),
    hint: edition.tileHints?.[route],
  }));

/** The tiles that somebody with these rights can open from the home page. */
export const getMenuTiles = (edition: Edition, permissions: readonly string[]): readonly DashboardButton[] =>
  tilesOf(edition).filter(
    (tile) => !hasScreen(tile) || isRouteAllowedForPermissions(tile.route, permissions, edition),
  );
