import { useState } from 'react';
import { CashierViewPolicyEditor } from '@/apps/korvel/components/employees/roles/CashierViewPolicy';
import { Invitations } from '@/apps/korvel/components/employees/roles/Invitations';
import { RoleRights } from '@/apps/korvel/components/employees/roles/RoleRights';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { KitTabs } from '@/ui/kit/KitTabs';

const TABS = ['Rights', 'Access', 'Cashier View'] as const;

/** Who may do what in this branch, and who may use the app at all. */
export function RolesScreen({ role, employeeId }: { role: KorvelRole; employeeId?: string }) {
  const session = useVerifiedKorvelSession();
  const isOwner = role === 'owner';
  const [tab, setTab] = useState<string>(employeeId ? 'Access' : 'Rights');
  return (
    <KorvelShell role={role} title="Roles" subtitle="Manage user roles and permissions" showHeader>
      <KitTabs
        connectToNext={false}
        tabs={isOwner ? TABS : TABS.slice(0, 2)}
        active={tab}
        onChange={setTab}
      />
      {session && tab === 'Rights' ? <RoleRights session={session} isOwner={isOwner} /> : null}
      {session && tab === 'Access' ? (
        <Invitations
          branch={{ businessId: session.businessId, branchId: session.branchId }}
          isOwner={isOwner}
          employeeId={employeeId}
        />
      ) : null}
      {tab === 'Cashier View' ? <CashierViewPolicyEditor /> : null}
    </KorvelShell>
  );
}
