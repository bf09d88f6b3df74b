import type { ReactNode } from 'react';

// Stand-in: a crash still reaches the card of the whole app.
export function KorvelScreenCrashBoundary({ children }: { routeKey: string; children: ReactNode }) {
  return children;
}
