import type { KorvelRole } from '@/apps/korvel/offline/session/records';

/** Drawn by the component of the same name in ui/icons/menuIcons. */
export type MenuIconName =
  | 'Home'
  | 'ShoppingCart'
  | 'Boxes'
  | 'ClipboardList'
  | 'Truck'
  | 'Users'
  | 'CreditCard'
  | 'Receipt'
  | 'Wallet'
  | 'ExpenseLedger'
  | 'TeamBadge'
  | 'BarChart2'
  | 'Clock'
  | 'ScrollText'
  | 'Settings'
  | 'GraduationCap'
  | 'Star'
  | 'Layers'
  | 'FlaskConical';

/** Its words are those of the trade: `pageName` gives them. */
export interface UnnamedLink {
  kind: 'link';
  /** May carry a query, as in "/korvel/pos?workspace=tables". */
  route: string;
  icon: MenuIconName;
  /** Who may ever see the link; whether they do is up to their permissions. */
  roles: readonly KorvelRole[];
}

export interface UnnamedGroup {
  kind: 'group';
  key: string;
  /** Absent: it is called as its first page. */
  label?: string;
  icon: MenuIconName;
  children: readonly UnnamedLink[];
}

export type NavLink = UnnamedLink & { label: string };
export type NavGroup = Omit<UnnamedGroup, 'children'> & { label: string; children: readonly NavLink[] };
export type UnnamedEntry = UnnamedLink | UnnamedGroup;

export type NavEntry = NavLink | NavGroup;
