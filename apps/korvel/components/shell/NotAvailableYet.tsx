import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/session/rights/routeRights';
import { KorvelShell } from './KorvelShell';
import { NotAvailableCard } from './NotAvailableCard';
import { dismissToRoute } from './openRoute';

interface NotAvailableYetProps {
  title: string;
  /** What does the same work until then, and where. */
  meanwhile?: { text: string; label: string; route: string };
}

/** Stands in the menu's and the tiles' places for a screen that is still to come. */
export function NotAvailableYet({ title, meanwhile }: NotAvailableYetProps) {
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  // A cashier who may not go there is sent nowhere.
  const way = meanwhile && isRouteAllowedForPermissions(meanwhile.route, permissions) ? meanwhile : undefined;
  const { label, route } = way ?? { label: 'Back to Today', route: '/korvel/dashboard' };
  return (
    <KorvelShell role={useKorvelRole()} title={title}>
      <NotAvailableCard
        title={title}
        text={way?.text}
        action={{ label, onPress: () => void dismissToRoute(route) }}
      />
    </KorvelShell>
  );
}
