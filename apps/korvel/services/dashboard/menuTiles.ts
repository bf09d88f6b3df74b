import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/session/rights/routeRights';
import {
  type DashboardButton,
  VERTICAL_DASHBOARD_BUTTONS,
} from '@/apps/korvel/services/workspace/verticalDashboardTiles';

/** The law firm's screens belong to an edition of their own. */
export const hasScreen = ({ route }: DashboardButton): boolean => !route.startsWith('/tovani/');

/** What somebody with these rights can open from the home page. */
export function getMenuTiles(
  vertical: BusinessVerticalId,
  permissions: readonly string[],
): readonly DashboardButton[] {
  return VERTICAL_DASHBOARD_BUTTONS[vertical].filter(
    (tile) => !hasScreen(tile) || isRouteAllowedForPermissions(tile.route, permissions),
  );
}
