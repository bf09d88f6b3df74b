import type { ReactNode } from 'react';
import { TextThemeProvider, useTextTheme } from '@/ui/planner/textTheme';
import { darkEmerald, type PlannerTheme } from '@/ui/planner/themes';

// Stand-in: the planner has its first theme and no accounts, plans or reviews yet.
export function AppProvider({ children }: { children: ReactNode }) {
  return <TextThemeProvider theme={darkEmerald}>{children}</TextThemeProvider>;
}

export interface PlannerContext {
  theme: PlannerTheme;
}

export function useAppTheme(): PlannerContext {
  return { theme: useTextTheme() };
}
