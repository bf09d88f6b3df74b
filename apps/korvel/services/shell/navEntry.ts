import type { KorvelRole } from '@/apps/korvel/offline/session/roles';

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
  | 'FlaskConical'
  | 'ArrowLeftRight'
  | 'Bike'
  | 'BookOpen'
  | 'CalendarDays'
  | 'ChefHat'
  | 'ConciergeBell'
  | 'CookingPot'
  | 'FilePen'
  | 'HeartPulse'
  | 'History'
  | 'IdCard'
  | 'KeyRound'
  | 'LogIn'
  | 'MonitorDot'
  | 'PackageCheck'
  | 'PartyPopper'
  | 'Percent'
  | 'Printer'
  | 'Route'
  | 'Scissors'
  | 'SearchCheck'
  | 'Store'
  | 'Tablet'
  | 'Tag'
  | 'Tv'
  | 'Utensils'
  | 'Warehouse';

export interface MenuGroup {
  key: string;
  /** Absent: it is called as its first page. */
  label?: string;
  /** Absent: that of its first page. */
  icon?: MenuIconName;
  pages: readonly string[];
}

/**
 * An entry as a trade declares it. A page by its route, as in "/korvel/pos?workspace=tables", brings its name
 * and icon.
 */
export type MenuEntry = string | MenuGroup;

export interface NavLink {
  kind: 'link';
  label: string;
  route: string;
  icon: MenuIconName;
  /** Who may ever see the link; whether they do is up to their permissions. */
  roles: readonly KorvelRole[];
}

export interface NavGroup {
  kind: 'group';
  key: string;
  label: string;
  icon: MenuIconName;
  children: readonly NavLink[];
}

export type NavEntry = NavLink | NavGroup;
