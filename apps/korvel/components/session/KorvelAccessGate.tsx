import type { ReactNode } from 'react';

export function KorvelAccessGate({ children }: { children: ReactNode; pathname: string }) {
  return children;
}
