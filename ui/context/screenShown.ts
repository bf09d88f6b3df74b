import { createContext } from 'react';

/** False for a screen that waits under another one in the stack. */
export const ScreenShownContext = createContext(true);
