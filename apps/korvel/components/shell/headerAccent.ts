import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { colors } from '@/ui/tokens';
import { getModuleAccentForRoute, type ModuleAccent } from './moduleAccent';

const hardware: ModuleAccent = {
  key: 'brand',
  primary: '#FFD323',
  dark: '#C99E00',
  soft: '#FFF8D6',
  border: '#E8C33A',
  shadow: 'rgba(201,158,0,0.26)',
  gradientFrom: '#FFE879',
  gradientTo: '#FFD323',
};

const salon: ModuleAccent = {
  key: 'brand',
  primary: '#D63384',
  dark: '#A61E64',
  soft: '#FFF0F6',
  border: '#F3B4D2',
  shadow: 'rgba(214,51,132,0.30)',
  gradientFrom: '#EA6AA6',
  gradientTo: '#C22575',
};

export interface HeaderLook {
  accent: ModuleAccent | null;
  pattern: 'bubbles' | 'scissors';
  /** Of the header's icons. */
  ink: string;
  text: string;
  mutedText: string;
}

/** Two editions wear their own colour on every screen, the others that of the module. */
export function getHeaderLook(vertical: BusinessVerticalId, path: string): HeaderLook {
  if (vertical === 'hardware') {
    return { accent: hardware, pattern: 'bubbles', ink: '#111111', text: '#1A1700', mutedText: '#4D4410' };
  }
  const accent = vertical === 'salon' ? salon : getModuleAccentForRoute(path);
  const pattern = vertical === 'salon' ? 'scissors' : 'bubbles';
  return accent
    ? {
        accent,
        pattern,
        ink: colors.textOnBrand,
        text: colors.textOnBrand,
        mutedText: 'rgba(255,255,255,0.96)',
      }
    : { accent, pattern, ink: colors.brand, text: colors.text, mutedText: colors.textMuted };
}
