import { useEffect, useState } from 'react';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { useVerifiedKorvelSession } from './KorvelAccessProvider';

/** Undefined until it is known: for pages outside the access gate, where nothing else waits for it. */
export function useKnownKorvelRole(): KorvelRole | undefined {
  const verifiedRole = useVerifiedKorvelSession()?.role;
  const [role, setRole] = useState(verifiedRole);
  // The gate forgets its session on the way to such a page; the person is still the same.
  if (verifiedRole && verifiedRole !== role) setRole(verifiedRole);
  useEffect(() => {
    if (verifiedRole) return;
    let shown = true;
    getKorvelSession()
      .catch(() => null)
      .then((session) => shown && setRole(session?.role ?? 'owner'));
    return () => {
      shown = false;
    };
  }, [verifiedRole]);
  return verifiedRole ?? role;
}

/** Whose screens these are. What they may do is a matter of rights: `useCan`. */
export function useKorvelRole(): KorvelRole {
  return useKnownKorvelRole() ?? 'owner';
}
