import { createContext, useContext } from 'react';
import { colors } from '@/ui/tokens';

export interface TextDefaults {
  text: string;
  muted: string;
}

/** The colours of a text without one of its own. Null leaves them to the planner's theme. */
export const TextDefaultsContext = createContext<TextDefaults | null>(null);

/** Provide this around the business screens: `<TextDefaultsContext value={businessTextDefaults}>`. */
export const businessTextDefaults: TextDefaults = { text: colors.text, muted: colors.textMuted };

export function useTextDefaults(): TextDefaults | null {
  return useContext(TextDefaultsContext);
}
