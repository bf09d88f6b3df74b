import type { ReactNode } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useScreenPath } from '@/apps/korvel/components/shell/useScreenPath';
import { isProtectedRoute } from '@/apps/korvel/services/navigation/routeAccessRules';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';

/** Leaves the menu to whoever was at work when a screen broke. Pages for everybody have none. */
export default function RecoveryShell({ children }: { children: ReactNode }) {
  const session = useVerifiedKorvelSession();
  const path = useScreenPath();
  if (!session || !isProtectedRoute(cleanKorvelRoute(path))) return children;
  return (
    <KorvelShell fillHeight showHeader>
      {children}
    </KorvelShell>
  );
}
