import { usePathname } from 'expo-router';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/navigation/routeRights';
import { getKorvelRouteVisual } from '@/apps/korvel/services/navigation/routeVisuals';
import { KorvelShell } from './KorvelShell';
import { NotAvailableCard } from './NotAvailableCard';
import { dismissToRoute } from './openRoute';

interface NotAvailableYetProps {
  /** In place of the page's name. */
  title?: string;
  /** What does the same work until then, and where. */
  meanwhile?: { text: string; label: string; route: string };
}

/** Stands in the menu's and the tiles' places for a screen that is still to come. */
export function NotAvailableYet({ title, meanwhile }: NotAvailableYetProps) {
  const path = usePathname();
  const { vertical } = useBusinessWorkspace();
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  // A cashier who may not go there is sent nowhere.
  const way = meanwhile && isRouteAllowedForPermissions(meanwhile.route, permissions) ? meanwhile : undefined;
  const { label, route } = way ?? { label: 'Back to Home', route: '/korvel/dashboard' };
  return (
    <KorvelShell role={useKorvelRole()} title={title}>
      <NotAvailableCard
        title={title ?? pageName(path, vertical)}
        picture={getKorvelRouteVisual(path, vertical).image}
        text={way?.text}
        action={{ label, onPress: () => void dismissToRoute(route) }}
      />
    </KorvelShell>
  );
}
