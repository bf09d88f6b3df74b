import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import { type CapabilityGrant, capabilityGrants } from '@/apps/korvel/offline/editions/editionRecords';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import { KORVEL_ROLES, type KorvelRole } from '@/apps/korvel/offline/session/roles';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { isRoleActive, resolveRolePermissions } from '@/apps/korvel/services/session/rights/roleRights';
import { fillText } from '@/platform/values/filledText';
import { namedUuid } from '@/platform/values/namedUuid';

/** The names that the editions have for guarded actions, each with the right that decides about it. */
const DECIDED_BY = {
  'order.view': 'pos.use',
  'order.create': 'pos.use',
  'order.update': 'pos.use',
  // Staff take these back with somebody's PIN: alone, only the person who sets the rules may.
  'order.cancel': 'settings.manage',
  'order.approve': 'settings.manage',
  'order.reopen': 'settings.manage',
  'payment.settle': 'pos.use',
  'payment.refund': 'settings.manage',
  'payment.void': 'settings.manage',
  'payment.override': 'settings.manage',
  'inventory.view_cost': 'inventory.manage',
  'inventory.adjust': 'inventory.adjust',
  'inventory.override_negative': 'inventory.adjust',
  'inventory.record_waste': 'inventory.adjust',
  'recipe.view': 'products.manage',
  'recipe.edit': 'products.edit',
  'recipe.activate': 'products.edit',
  'bill.split': 'pos.use',
  'bill.merge': 'pos.use',
  'table.transfer': 'pos.use',
  'quotation.approve': quotationRights.manage,
  'membership.adjust': 'membership.manage',
  'patient.lookup': clinicRights.view,
  'patient.appointment': clinicRights.manage,
  'patient.billing': 'pos.use',
  'patient.export': 'settings.manage',
  'patient.delete': 'customers.delete',
  'branch.cross_access': 'settings.manage',
  'backup.restore': 'settings.manage',
} as const satisfies Readonly<Record<string, PermissionKey>>;

export type Capability = keyof typeof DECIDED_BY;
const CAPABILITIES = Object.keys(DECIDED_BY) as Capability[];

export interface RoleCapabilities {
  role: KorvelRole;
  capabilities: readonly Capability[];
}

/**
 * Lists what each role may do in the branch where the user works, as its rights say. A business can take some of that away by a list
 * of its own, though never from the owner: nobody else could give it back.
 */
export async function getCapabilityGrants(businessId: string): Promise<RoleCapabilities[]> {
  const [session, state, narrowed] = await Promise.all([
    getKorvelSession(),
    roleManagementService.getState(),
    capabilityGrants.find({ businessId }),
    cashierViewModeService.load(),
  ]);
  const { branchId, businessVertical } = session ?? {};
  const branch = { businessId, branchId, businessVertical };
  return KORVEL_ROLES.map((role) => {
    const isActive = isRoleActive(role, state, branch);
    const rights = isActive ? resolveRolePermissions(role, state, branch) : [];
    const left = role === 'owner' ? undefined : narrowed.find((grant) => grant.role === role)?.capabilities;
    return {
      role,
      capabilities: CAPABILITIES.filter(
        (name) => rights.includes(DECIDED_BY[name]) && (left?.includes(name) ?? true),
      ),
    };
  });
}

export const hasCapability = async (businessId: string, role: KorvelRole, capability: Capability) =>
  (await getCapabilityGrants(businessId)).some(
    (grant) => grant.role === role && grant.capabilities.includes(capability),
  );

/** Stores the whole list of a role in place of the one before. A name in it gives nothing that the role has no right to. */
export async function saveCapabilityGrant(
  businessId: string,
  grant: RoleCapabilities,
): Promise<RoleCapabilities> {
  const { role, capabilities } = grant;
  return carryOut({
    right: 'roles.manage',
    async work(_, together) {
      const record: CapabilityGrant = {
        id: namedUuid('capabilities', role),
        businessId,
        role,
        capabilities,
        updatedAt: new Date().toISOString(),
      };
      await capabilityGrants.save([record], together);
      return grant;
    },
    event: (_, { branchId }) => ({
      businessId,
      branchId,
      eventType: 'capability_matrix_changed',
      module: 'Roles & Permissions',
      action: 'Role permissions changed',
      entityType: 'role',
      entityId: role,
      summary: fillText('{role} capability matrix updated', { role }),
      after: { capabilities },
    }),
  });
}
