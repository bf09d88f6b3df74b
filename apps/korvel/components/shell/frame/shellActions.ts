import { createContext, useContext } from 'react';

export interface KorvelShellActions {
  openSidebar(): void;
  /** Opens the dialog that connects the owner's phone; only an owner's shell has one. */
  connectOwnerPhone(): void;
}

export const KorvelShellActionsContext = createContext<KorvelShellActions>({
  openSidebar() {},
  connectOwnerPhone() {},
});

/** What content inside the shell may ask of it. */
export function useKorvelShellActions(): KorvelShellActions {
  return useContext(KorvelShellActionsContext);
}
