import type { Edition } from '@/apps/korvel/services/editions/edition';
import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';
import { colors } from '@/ui/tokens';
import { brandAccent, getModuleAccentForRoute, type ModuleAccent } from './moduleAccent';

export interface HeaderLook {
  accent: ModuleAccent | null;
  pattern: string;
  /** The colour of the header's icons. */
  ink: string;
  text: string;
  mutedText: string;
}

const onPlain = { ink: colors.brand, text: colors.text, mutedText: colors.textMuted };
const onAccent = { ink: colors.textOnBrand, text: colors.textOnBrand, mutedText: 'rgba(255,255,255,0.96)' };

/** Some editions wear their own colour on every screen, the others that of the module. */
export function getHeaderLook({ header, band }: Edition, path: string): HeaderLook {
  if (header) {
    const { pattern, words = onAccent, ...accent } = header;
    return { accent: { ...accent, key: 'brand' }, pattern, ...words };
  }
  const page = declaredPage(path);
  if (page?.isOfTrade) {
    const { from: gradientTo, to: dark, pattern } = band;
    const accent = { ...brandAccent, primary: dark, dark, gradientFrom: dark, gradientTo };
    return { accent, pattern, ...onAccent };
  }
  const accent = getModuleAccentForRoute(page?.tabOf ?? path);
  return { accent, pattern: 'bubbles', ...(accent ? onAccent : onPlain) };
}
