import { createContext } from 'react';

/** Takes the actions of a screen in a tab into the header around it, and lets go of them. */
export const EmbeddedActionsContext = createContext<
  ((actions: { open: () => void } | undefined) => void) | undefined
>(undefined);
