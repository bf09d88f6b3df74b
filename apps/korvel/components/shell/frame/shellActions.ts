import { createContext, useContext } from 'react';

export interface KorvelShellActions {
  openSidebar(): void;
}

export const KorvelShellActionsContext = createContext<KorvelShellActions>({
  openSidebar() {},
});

/** Gives content inside the shell what it may ask of the shell. */
export function useKorvelShellActions(): KorvelShellActions {
  return useContext(KorvelShellActionsContext);
}
