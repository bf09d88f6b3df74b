import { createContext, useContext } from 'react';

export interface KorvelShellActions {
  openSidebar(): void;
}

export const KorvelShellActionsContext = createContext<KorvelShellActions>({
  openSidebar() {},
});

/** What content inside the shell may ask of it. */
export function useKorvelShellActions(): KorvelShellActions {
  return useContext(KorvelShellActionsContext);
}
