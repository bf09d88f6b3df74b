import { createContext, type ReactNode, useContext } from 'react';
import { TextDefaultsContext } from '@/ui/context/textDefaults';
import { darkEmerald, type PlannerTheme } from './themes';

const TextThemeContext = createContext<PlannerTheme>(darkEmerald);

/** Texts inside take the theme's colours, also where a business scope lies outside. */
export function TextThemeProvider({ theme, children }: { theme: PlannerTheme; children: ReactNode }) {
  return (
    <TextThemeContext value={theme}>
      <TextDefaultsContext value={null}>{children}</TextDefaultsContext>
    </TextThemeContext>
  );
}

export function useTextTheme(): PlannerTheme {
  return useContext(TextThemeContext);
}
