import { useState } from 'react';
import { useCashierViewMode } from '@/apps/korvel/components/employees/useCashierViewMode';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { getKorvelNav } from '@/apps/korvel/services/navigation/navigation';
import { cleanKorvelRoute, linkInForce } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import type { NavEntry } from '@/apps/korvel/services/shell/navEntry';
import { useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';
import type { SidebarVariant } from './KorvelBrandHeader';
import { KorvelSidebarBody } from './KorvelSidebarBody';
import { askToLeaveWorkspace } from './leaveWorkspace';

export interface ShellSidebarProps {
  variant: SidebarVariant;
  role: KorvelRole;
  permissions: readonly string[];
  canSwitchWorkspace: boolean;
  hasViews: boolean;
  onSwitchWorkspace: () => void;
  /** The page that is open, with what it was asked to show. */
  here: string;
  onNavigate: (route: string) => void;
  onToggleSidebar: () => void;
  onCloseDrawer: () => void;
}

const linksOf = (nav: readonly NavEntry[]) =>
  nav.flatMap((entry) => (entry.kind === 'link' ? entry.route : entry.children.map(({ route }) => route)));

function groupOf(nav: readonly NavEntry[], path: string): string | null {
  const holder = nav.find(
    (entry) => entry.kind === 'group' && entry.children.some((child) => child.route === path),
  );
  return holder?.kind === 'group' ? holder.key : null;
}

/** A longer name takes more lines, in smaller type. */
function fontSizeOf(name: string): number {
  if (name.length <= 12) return 19;
  if (name.length <= 24) return 16;
  return name.length <= 36 ? 14 : 12;
}

/** The menu of whoever is signed in, in the business that is open. */
export function ShellSidebar({ role, permissions, here, ...body }: ShellSidebarProps) {
  const { vertical, businessName, loading } = useBusinessWorkspace();
  const { awaitingControl, highlightedRoute } = useGuidedWalkthrough();
  const { active: isHandedOver } = useCashierViewMode();
  const nav = getKorvelNav(role, permissions, vertical.id);
  const path = linkInForce(linksOf(nav), here) ?? cleanKorvelRoute(here);
  const [openGroup, setOpenGroup] = useState(() => groupOf(nav, path));
  const brandName = businessName || vertical.name;
  return (
    <KorvelSidebarBody
      {...body}
      nav={nav}
      pathname={path}
      openGroup={openGroup}
      onToggleGroup={(key) => setOpenGroup(openGroup === key ? null : key)}
      // One thing is lit at a time: the page's picture on Home leads there as well.
      highlightedRoute={awaitingControl === 'menu' ? highlightedRoute : null}
      brandName={brandName}
      brandFontSize={fontSizeOf(brandName)}
      brandReady={!loading}
      roleLabel={ROLE_LABELS[isHandedOver ? 'cashier' : role]}
      logoSource={vertical.logo}
      onLogOut={askToLeaveWorkspace}
    />
  );
}
