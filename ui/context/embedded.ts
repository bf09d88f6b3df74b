import { createContext, useContext } from 'react';

/** True for a screen shown inside another one's frame: its shell then draws the body only. */
export const KorvelEmbeddedContext = createContext(false);

export function useKorvelEmbedded(): boolean {
  return useContext(KorvelEmbeddedContext);
}
