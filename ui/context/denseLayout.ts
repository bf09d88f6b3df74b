import { createContext, useContext } from 'react';

/** True where the shell draws its screens in the dense layout. */
export const KorvelDenseLayoutContext = createContext(false);

export function useKorvelDenseLayout(): boolean {
  return useContext(KorvelDenseLayoutContext);
}
