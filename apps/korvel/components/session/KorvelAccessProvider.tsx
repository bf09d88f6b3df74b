import { usePathname } from 'expo-router';
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { AccessDecision } from '@/apps/korvel/services/navigation/accessDecision';
import { openRouteAccess } from '@/apps/korvel/services/navigation/startReads';

export type AccessGateState = AccessDecision;

export interface KorvelAccess {
  state: AccessGateState;
  session?: KorvelSession;
  /** Forgets what is known and checks again: for whoever has changed the business, the branch or the role. */
  refreshAccess: () => void;
  /** Takes over the new cloud account of an owner who worked here without one. */
  adoptUser: (user: Pick<KorvelSession, 'userId' | 'email'>) => void;
}

const AccessContext = createContext<KorvelAccess | undefined>(undefined);

export function useKorvelAccess(): KorvelAccess | undefined {
  return useContext(AccessContext);
}

export function useVerifiedKorvelSession(): KorvelSession | undefined {
  return useKorvelAccess()?.session;
}

export function KorvelAccessProvider({ children }: { children: ReactNode }) {
  const path = usePathname();
  const [access] = useState(() => openRouteAccess(path));
  const snapshot = useSyncExternalStore(access.subscribe, access.getSnapshot, access.getSnapshot);
  const state = access.decisionFor(snapshot, path);
  const session = state.session ?? snapshot.memory.session;

  useEffect(() => access.start(), [access]);
  // Before the new screen is painted.
  useLayoutEffect(() => access.show(path), [access, path]);

  return (
    <AccessContext value={{ state, session, refreshAccess: access.refresh, adoptUser: access.adoptUser }}>
      {children}
    </AccessContext>
  );
}
