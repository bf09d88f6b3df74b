/*
 * Finds the colours that belong to a route. A path is looked up in a fixed table that gives a
 * module key, and the key selects the palette from the design tokens. The dashboard is handled
 * apart, with a palette built from the brand colours, and an unknown path gives null.
 */
import { type AccentPalette, colors, type ModuleColorKey, moduleColors } from './tokens';

export interface ModuleAccent extends AccentPalette {
  /**
   * Tells which palette this is; brand is not among the module keys and stands for the
   * dashboard's.
   */
  key: ModuleColorKey | 'brand';
}

const brandAccent: ModuleAccent = {
  key: 'brand',
  primary: colors.brand,
  dark: colors.brandDark,
  soft: colors.accentSoft,
  border: colors.borderStrong,
  shadow: 'rgba(46,125,122,0.30)',
  gradientFrom: '#14B8A6',
  gradientTo: '#0F766E',
};

/**
 * Several routes may share one module: receipts look like transactions, and products like
 * inventory. A new page needs its own entry here to get an accent.
 */
const routeAccentKeys: ReadonlyMap<string, ModuleColorKey> = new Map([
  ['/korvel/pos', 'pos'],
  ['/korvel/transactions', 'transactions'],
  ['/korvel/receipts', 'transactions'],
  ['/korvel/inventory', 'inventory'],
  ['/korvel/products', 'inventory'],
  ['/korvel/stock-count', 'inventory'],
  ['/korvel/customers', 'customer'],
  ['/korvel/loyalty', 'customer'],
  ['/korvel/membership', 'customer'],
  ['/korvel/bills', 'bills'],
  ['/korvel/expenses', 'expenses'],
  ['/korvel/cash', 'cash'],
  ['/korvel/remittance', 'cash'],
  ['/korvel/credit', 'credit'],
  ['/korvel/payroll', 'payroll'],
  ['/korvel/salon', 'payroll'],
  ['/korvel/reports', 'reports'],
  ['/korvel/timeline', 'timeline_audit'],
  ['/korvel/login-activity', 'timeline_audit'],
  ['/korvel/attendance', 'attendance'],
  ['/korvel/accessories', 'accessories'],
  ['/korvel/roles', 'roles'],
  ['/korvel/settings', 'settings'],
  ['/korvel/learning-center', 'learning_hub'],
  ['/korvel/learn', 'learning_hub'],
]);

/** Only whole routes have an accent; sub-paths and trailing slashes get the shell's plain header. */
export function getModuleAccentForRoute(pathname: string): ModuleAccent | null {
  if (pathname === '/korvel/dashboard') return brandAccent;
  const key = routeAccentKeys.get(pathname);
  // The result is a new object on each call, unlike the brand accent, so it should not be compared
  // by identity.
  return key ? { ...moduleColors[key], key } : null;
}
