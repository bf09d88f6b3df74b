import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';
import { type AccentPalette, colors, type ModuleColorKey, moduleColors } from '@/ui/tokens';

export interface ModuleAccent extends AccentPalette {
  key: ModuleColorKey | 'brand';
}

export const brandAccent: ModuleAccent = {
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
 * Answers the accent of a route. Only whole routes have one; sub-paths and trailing slashes get the shell's
 * plain header.
 */
export function getModuleAccentForRoute(pathname: string): ModuleAccent | null {
  if (pathname === '/korvel/dashboard') return brandAccent;
  const picture = declaredPage(pathname)?.picture;
  return picture && isModule(picture) ? { ...moduleColors[picture], key: picture } : null;
}

const isModule = (picture: string): picture is ModuleColorKey => Object.hasOwn(moduleColors, picture);
