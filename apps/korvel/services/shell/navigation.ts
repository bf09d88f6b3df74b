import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/session/rights/routeRights';
import { supportsAdvanceOrders } from '@/apps/korvel/services/workspace/businessVerticals';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { declaredPages } from './declaredPages';
import type { MenuIconName, NavEntry, NavLink } from './navEntry';
import {
  BASE_NAV_TREE,
  HARDWARE_NAV,
  HIDDEN_NAV_LABELS,
  labelsOfVertical,
  link,
  POS_ROUTES,
  ROLE_EXTRA_ROUTES,
  SHARED_ALLOWED_ROUTES,
  VERTICAL_NAV_INSERTS,
  VERTICAL_NAV_ROUTES,
} from './navigationTables';

export { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';

export interface NavOptions {
  /** False withdraws the sale screens; anything else changes nothing. */
  canPos?: boolean;
}

/** The whole menu of a vertical, whoever looks at it. */
export const verticalNavTree = (vertical: string): readonly NavEntry[] =>
  withDeclaredLinks(menuOfVertical(vertical));

const declaredLinks = declaredPages().flatMap(({ route, title, menu }) =>
  menu ? [{ below: menu.below, link: link(title, route, menu.icon) }] : [],
);

/** A page's own link stands below that of another page, in whichever menu that one is. */
const linksBelow = ({ route }: NavLink): NavLink[] =>
  declaredLinks.filter(({ below }) => below === cleanKorvelRoute(route)).map((declared) => declared.link);

const withDeclaredLinks = (entries: readonly NavEntry[]): NavEntry[] =>
  entries.flatMap((entry): NavEntry[] =>
    entry.kind === 'link'
      ? [entry, ...linksBelow(entry)]
      : [{ ...entry, children: entry.children.flatMap((child) => [child, ...linksBelow(child)]) }],
  );

function menuOfVertical(vertical: string): readonly NavEntry[] {
  if (vertical === 'hardware') return HARDWARE_NAV;
  const hidden = HIDDEN_NAV_LABELS[vertical] ?? [];
  const shown = BASE_NAV_TREE.filter((entry) => !hidden.includes(entry.label));
  if (vertical === 'retail' || vertical === 'duvozoz') return shown;
  const labels = labelsOfVertical(vertical);
  const inserts = VERTICAL_NAV_INSERTS[vertical] ?? [];
  return shown.flatMap((entry) => {
    const renamed = { ...entry, label: labels[entry.label] ?? entry.label };
    const route = VERTICAL_NAV_ROUTES[vertical]?.[entry.label];
    if (route && renamed.kind === 'link') renamed.route = route;
    return entry.kind === 'link' && entry.label === 'Sell' ? [renamed, ...inserts] : [renamed];
  });
}

function mayOpen(route: string, permissions: readonly string[], { canPos }: NavOptions): boolean {
  if (canPos === false && POS_ROUTES.has(cleanKorvelRoute(route))) return false;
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
  const beyondMenu = [...(ROLE_EXTRA_ROUTES[role] ?? []), ...SHARED_ALLOWED_ROUTES].filter(
    (route) =>
      mayOpen(route, permissions, options) &&
      (route !== '/korvel/advance-orders' || supportsAdvanceOrders(vertical)),
  );
  return [...new Set([...menu, ...beyondMenu])];
}

function linksOf(entries: readonly NavEntry[]): readonly NavLink[] {
  return entries.flatMap((entry) => (entry.kind === 'link' ? [entry] : entry.children));
}

const linkByRoute = new Map<string, NavLink>();
for (const entry of [
  ...linksOf(BASE_NAV_TREE),
  ...Object.values(VERTICAL_NAV_INSERTS).flatMap((links) => links ?? []),
  ...HARDWARE_NAV,
  ...declaredLinks.map((declared) => declared.link),
]) {
  for (const route of [entry.route, cleanKorvelRoute(entry.route)]) {
    if (!linkByRoute.has(route)) linkByRoute.set(route, entry);
  }
}

export function getKorvelMenuLabelForRoute(route: string): string | undefined {
  return linkByRoute.get(route)?.label;
}

/** The component is `menuIcons[name]` of ui/icons/menuIcons. */
export function getKorvelMenuIconNameForRoute(route: string): MenuIconName | undefined {
  return linkByRoute.get(route)?.icon;
}
