import type { Edition } from '@/apps/korvel/services/editions/edition';
import { colors } from '@/ui/tokens';
import { getModuleAccentForRoute, type ModuleAccent } from './moduleAccent';

export interface HeaderLook {
  accent: ModuleAccent | null;
  pattern: 'bubbles' | 'scissors';
  /** Of the header's icons. */
  ink: string;
  text: string;
  mutedText: string;
}

const onPlain = { ink: colors.brand, text: colors.text, mutedText: colors.textMuted };
const onAccent = { ink: colors.textOnBrand, text: colors.textOnBrand, mutedText: 'rgba(255,255,255,0.96)' };

/** Some editions wear their own colour on every screen, the others that of the module. */
export function getHeaderLook({ header }: Edition, path: string): HeaderLook {
  if (header) {
    const { pattern, words = onAccent, ...accent } = header;
    return { accent: { ...accent, key: 'brand' }, pattern, ...words };
  }
  const accent = getModuleAccentForRoute(path);
  return { accent, pattern: 'bubbles', ...(accent ? onAccent : onPlain) };
}
