import { createContext, useContext } from 'react';

export const ShellTopInsetContext = createContext(0);

/** The room that the shell leaves free for the status bar above a screen without the shell's header. */
export function useShellTopInset(): number {
  return useContext(ShellTopInsetContext);
}
