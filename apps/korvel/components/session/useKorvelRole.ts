import { useEffect, useState } from 'react';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { useVerifiedKorvelSession } from './KorvelAccessProvider';

/** The role that a route hands to its screen. What it may do is up to the access gate. */
export function useKorvelRole(): KorvelRole {
  const verifiedRole = useVerifiedKorvelSession()?.role;
  const [resolvedRole, setResolvedRole] = useState<KorvelRole>('owner');
  useEffect(() => {
    if (verifiedRole) return;
    let shown = true;
    getKorvelSession().then(
      (session) => shown && setResolvedRole(session?.role ?? 'owner'),
      () => undefined,
    );
    return () => {
      shown = false;
    };
  }, [verifiedRole]);
  return verifiedRole ?? resolvedRole;
}
