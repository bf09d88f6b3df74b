import type { DeviceMode } from '@/apps/korvel/offline/workspace/types';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { breakpoints } from '@/ui/tokens';

export interface ShellSurroundings {
  width: number;
  path: string;
  deviceMode: DeviceMode;
  signedIn: boolean;
  /** The user's own choice for the menu beside the screens. */
  collapsed: boolean | null;
  preferCompactSidebar: boolean;
  /** The user has opened the menu over a screen that has only room for a rail. */
  menuOverlay: boolean;
}

export interface ShellForm {
  /** "floating" lies expanded over the screen and keeps a rail's room. */
  menu: 'none' | 'drawer' | 'rail' | 'expanded' | 'floating';
  /** Small header, tight spacing. */
  compact: boolean;
  /** No way to other screens: a device with one task, or nobody signed in. */
  bare: boolean;
  /** No banners and no support bubble, where guests or cooks look on. */
  noExtras: boolean;
  orderTaking: boolean;
  /** The first swipe only announces the menu, so that a cashier's slip does not cover the sale. */
  doubleSwipe: boolean;
}

const displays: ReadonlySet<DeviceMode> = new Set(['kitchen_display', 'customer_queue_display', 'rider']);

function menuOf(surroundings: ShellSurroundings): ShellForm['menu'] {
  const { width, collapsed, preferCompactSidebar, menuOverlay } = surroundings;
  if (width < breakpoints.mobile) return 'drawer';
  if (width < breakpoints.tablet) return menuOverlay ? 'floating' : 'rail';
  return (collapsed ?? preferCompactSidebar) ? 'rail' : 'expanded';
}

export function getShellForm(surroundings: ShellSurroundings): ShellForm {
  const { width, path, deviceMode, signedIn } = surroundings;
  const orderTaking = deviceMode === 'order_taker';
  const isDisplay = displays.has(deviceMode);
  const bare = !signedIn || isDisplay || orderTaking;
  return {
    menu: bare ? 'none' : menuOf(surroundings),
    compact: width < breakpoints.mobile,
    bare,
    noExtras: !signedIn || isDisplay,
    orderTaking,
    doubleSwipe: ['/korvel/pos', '/korvel/advance-orders'].includes(cleanKorvelRoute(path)),
  };
}
