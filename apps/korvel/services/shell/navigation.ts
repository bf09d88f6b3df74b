import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/session/rights/routeRights';
import {
  normalizeBusinessVertical,
  supportsAdvanceOrders,
} from '@/apps/korvel/services/workspace/businessVerticals';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { declaredPage, declaredPages } from './declaredPages';
import type { MenuIconName, NavEntry, NavLink, UnnamedEntry, UnnamedLink } from './navEntry';
import {
  BASE_NAV_TREE,
  HARDWARE_NAV,
  HIDDEN_NAV_ENTRIES,
  link,
  SETUP_LABELS,
  VERTICAL_NAV_INSERTS,
  VERTICAL_NAV_ROUTES,
} from './navigationTables';
import { pageName } from './pageNames';

export { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';

export interface NavOptions {
  /** False withdraws the sale screens; anything else changes nothing. */
  canPos?: boolean;
}

/** The whole menu of a vertical, whoever looks at it. */
export function verticalNavTree(vertical: string): readonly NavEntry[] {
  const id = normalizeBusinessVertical(vertical);
  const named = (entry: UnnamedLink): NavLink => ({ ...entry, label: pageName(entry.route, id) });
  return withDeclaredLinks(menuOfVertical(id)).map((entry) => {
    if (entry.kind === 'link') return named(entry);
    const children = entry.children.map(named);
    return { ...entry, label: entry.label ?? children[0]?.label ?? '', children };
  });
}

const declaredLinks = declaredPages().flatMap(({ route, menu }) =>
  menu?.below ? [{ below: menu.below, link: link(route, menu.icon) }] : [],
);

/** A page's own link stands below that of another page, in whichever menu that one is. */
const linksBelow = ({ route }: UnnamedLink): UnnamedLink[] =>
  declaredLinks.filter(({ below }) => below === cleanKorvelRoute(route)).map((declared) => declared.link);

const withDeclaredLinks = (entries: readonly UnnamedEntry[]): UnnamedEntry[] =>
  entries.flatMap((entry): UnnamedEntry[] =>
    entry.kind === 'link'
      ? [entry, ...linksBelow(entry)]
      : [{ ...entry, children: entry.children.flatMap((child) => [child, ...linksBelow(child)]) }],
  );

function menuOfVertical(vertical: BusinessVerticalId): readonly UnnamedEntry[] {
  if (vertical === 'hardware') return HARDWARE_NAV;
  const hidden = HIDDEN_NAV_ENTRIES[vertical] ?? [];
  return BASE_NAV_TREE.flatMap((entry): UnnamedEntry[] => {
    if (hidden.includes(entry.kind === 'link' ? entry.route : entry.key)) return [];
    if (entry.kind === 'group') {
      return [entry.key === 'setup' ? { ...entry, label: SETUP_LABELS[vertical] ?? entry.label } : entry];
    }
    const own = { ...entry, route: VERTICAL_NAV_ROUTES[vertical]?.[entry.route] ?? entry.route };
    return entry.route === '/korvel/pos' ? [own, ...(VERTICAL_NAV_INSERTS[vertical] ?? [])] : [own];
  });
}

function mayOpen(route: string, permissions: readonly string[], { canPos }: NavOptions): boolean {
  if (canPos === false && declaredPage(cleanKorvelRoute(route))?.sells) return false;
  return isRouteAllowedForPermissions(route, permissions);
}

export function getKorvelNav(
  role: KorvelRole,
  permissions: readonly string[] = getKorvelPermissions(role),
  vertical = 'retail',
  options: NavOptions = {},
): NavEntry[] {
  const sees = (link: NavLink) => link.roles.includes(role) && mayOpen(link.route, permissions, options);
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
    mayOpen(route, permissions, options) &&
    (route !== '/korvel/advance-orders' || supportsAdvanceOrders(vertical))
      ? [route]
      : [],
  );
  return [...new Set([...menu, ...beyondMenu])];
}

/** The component is `menuIcons[name]` of ui/icons/menuIcons. */
export const getKorvelMenuIconNameForRoute = (route: string): MenuIconName | undefined =>
  declaredPage(cleanKorvelRoute(route))?.menu?.icon;
