import { KORVEL_ROLES, type KorvelRole } from '@/apps/korvel/offline/session/roles';
import {
  getBusinessVertical,
  supportsAdvanceOrders,
} from '@/apps/korvel/services/editions/businessVerticals';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { declaredPage, declaredPages } from '@/apps/korvel/services/shell/declaredPages';
import type { MenuIconName, NavEntry, NavLink } from '@/apps/korvel/services/shell/navEntry';
import { pageName } from './pageNames';
import { OWNER_MONITOR_ROUTES } from './routeAccessRules';
import { isRouteAllowedForPermissions } from './routeRights';

export interface NavOptions {
  /** False withdraws the sale screens; anything else changes nothing. */
  canPos?: boolean;
}

/** The component is `menuIcons[name]` of ui/icons/menuIcons. */
export const getKorvelMenuIconNameForRoute = (route: string): MenuIconName | undefined =>
  declaredPage(cleanKorvelRoute(route))?.menu?.icon;

/**
 * The owner can widen the rights of every role but the monitoring owner's, which the access gate fixes. So the
 * roles leave out that one alone; what the others see is up to their permissions.
 */
const staffRoles = KORVEL_ROLES.filter((role) => role !== 'owner_monitor');

function toNavLink(route: string, edition: Edition): NavLink {
  const icon = edition.pageIcons?.[route] ?? getKorvelMenuIconNameForRoute(route) ?? 'ScrollText';
  const roles = OWNER_MONITOR_ROUTES.has(route) ? KORVEL_ROLES : staffRoles;
  return { kind: 'link', label: pageName(route, edition), route, icon, roles };
}

/** The whole menu of a vertical, whoever looks at it. */
export function verticalNavTree(vertical: string): readonly NavEntry[] {
  const edition = getBusinessVertical(vertical);
  /** Answers a page's links, with those of pages that say themselves below which other page they stand. */
  const linksOf = (route: string): NavLink[] => {
    const page = cleanKorvelRoute(route);
    const below = declaredPages().filter(({ menu }) => menu?.below === page);
    return [route, ...below.map((page) => page.route)].map((shown) => toNavLink(shown, edition));
  };
  return edition.menu.links.flatMap((entry): NavEntry[] => {
    if (typeof entry === 'string') return linksOf(entry);
    const children = entry.pages.flatMap(linksOf);
    const [first] = children;
    if (!first) return [];
    const { key, label = first.label, icon = first.icon } = entry;
    return [{ kind: 'group', key, label, icon, children }];
  });
}

function mayOpen(
  route: string,
  permissions: readonly string[],
  vertical: string,
  { canPos }: NavOptions,
): boolean {
  if (canPos === false && declaredPage(cleanKorvelRoute(route))?.sells) return false;
  return isRouteAllowedForPermissions(route, permissions, getBusinessVertical(vertical));
}

export function getKorvelNav(
  role: KorvelRole,
  permissions: readonly string[] = getKorvelPermissions(role),
  vertical = 'retail',
  options: NavOptions = {},
): NavEntry[] {
  const sees = (link: NavLink) =>
    link.roles.includes(role) && mayOpen(link.route, permissions, vertical, options);
  return verticalNavTree(vertical).flatMap((entry): NavEntry[] => {
    if (entry.kind === 'link') return sees(entry) ? [entry] : [];
    const children = entry.children.filter(sees);
    return children.length > 0 ? [{ ...entry, children }] : [];
  });
}

export function getAllowedRoutes(
  role: KorvelRole,
  permissions: readonly string[] = getKorvelPermissions(role),
  vertical = 'retail',
  options: NavOptions = {},
): string[] {
  const menu = getKorvelNav(role, permissions, vertical, options).flatMap((entry) =>
    entry.kind === 'link' ? [entry.route] : entry.children.map((child) => child.route),
  );
  const beyondMenu = declaredPages().flatMap(({ route, linkedFor }) =>
    linkedFor?.includes(role) &&
    mayOpen(route, permissions, vertical, options) &&
    (route !== '/korvel/advance-orders' || supportsAdvanceOrders(vertical))
      ? [route]
      : [],
  );
  return [...new Set([...menu, ...beyondMenu])];
}
