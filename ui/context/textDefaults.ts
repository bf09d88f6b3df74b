import { createContext, useContext } from 'react';

export interface TextDefaults {
  text: string;
  muted: string;
}

/** The colours of a text without one of its own. Null leaves them to the planner's theme. */
export const TextDefaultsContext = createContext<TextDefaults | null>(null);

/** Provide this around the business screens: `<TextDefaultsContext value={businessTextDefaults}>`. */
export const businessTextDefaults: TextDefaults = { text: '#10231C', muted: '#5D756B' };

export function useTextDefaults(): TextDefaults | null {
  return useContext(TextDefaultsContext);
}
