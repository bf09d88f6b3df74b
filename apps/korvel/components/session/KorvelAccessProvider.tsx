import { createContext, type ReactNode, useContext } from 'react';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';

export { isProtectedRoute } from '@/apps/korvel/services/session/routeAccessRules';

export interface BlockedAccess {
  status: 'blocked';
  route: string;
  session: KorvelSession;
  title: string;
  message: string;
  actionLabel?: string;
  actionRoute?: string;
  recovery?: 'retry' | 'owner_takeover';
}

/** The access decision for one route. */
export type AccessGateState =
  | { status: 'idle' | 'no_session'; route: string; session?: undefined }
  | { status: 'loading'; route: string; session?: KorvelSession }
  | { status: 'allowed'; route: string; session: KorvelSession }
  | BlockedAccess;

export interface KorvelAccess {
  state: AccessGateState;
  session?: KorvelSession;
  /** Resolves the session and checks the route again. */
  refreshAccess: () => void;
}

const AccessContext = createContext<KorvelAccess | undefined>(undefined);

export function useKorvelAccess(): KorvelAccess | undefined {
  return useContext(AccessContext);
}

export function useVerifiedKorvelSession(): KorvelSession | undefined {
  return useKorvelAccess()?.session;
}

export function KorvelAccessProvider({ children }: { children: ReactNode }) {
  return <AccessContext value={undefined}>{children}</AccessContext>;
}
