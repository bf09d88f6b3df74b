import type { KorvelRole } from '@/apps/korvel/offline/session/records';

/** Where a role works; also who changes it. */
export interface RoleScope {
  businessId?: string;
  branchId?: string;
  email?: string;
}

/** The whole access of one role in one branch, in place of the role's defaults. */
export interface RolePermissionOverride {
  role: KorvelRole;
  permissions: string[];
  active?: boolean;
  updatedAt: string;
  syncStatus: 'pending' | 'synced';
  source: 'local_offline' | 'supabase';
  actorEmail?: string;
  businessId?: string;
  branchId?: string;
}

export interface RoleAuditRecord {
  id: string;
  action: 'permission_changed' | 'role_enabled' | 'role_disabled';
  role: KorvelRole;
  permission?: string;
  actorEmail?: string;
  businessId?: string;
  branchId?: string;
  createdAt: string;
  syncStatus: 'pending';
  source: 'local_offline';
}

export interface RoleManagementState {
  overrides: RolePermissionOverride[];
  activeRoles: Record<KorvelRole, boolean>;
  auditRecords: RoleAuditRecord[];
}

export interface EffectiveRoleAccess {
  active: boolean;
  permissions: readonly string[];
  state: RoleManagementState;
}

export const DEFAULT_ACTIVE_ROLES: Readonly<Record<KorvelRole, boolean>> = {
  owner: true,
  owner_monitor: true,
  branch_sales_manager: true,
  cashier: true,
  customer_service: false,
  vertical_operator: false,
  schedule_supervisor: false,
  super_admin: false,
};

const defaults: RoleManagementState = { overrides: [], activeRoles: DEFAULT_ACTIVE_ROLES, auditRecords: [] };

export const roleManagementService = {
  async getState(): Promise<RoleManagementState> {
    return defaults;
  },
  async listOverrides(): Promise<RolePermissionOverride[]> {
    return [];
  },
  async listAuditRecords(): Promise<RoleAuditRecord[]> {
    return [];
  },
  resolveRolePermissions(
    _role: KorvelRole,
    _state?: RoleManagementState,
    _scope?: RoleScope,
  ): readonly string[] {
    return [];
  },
  isRoleActive(_role: KorvelRole, _state?: RoleManagementState, _scope?: RoleScope): boolean {
    return false;
  },
  async getEffectiveAccess(_role: KorvelRole, _scope?: RoleScope): Promise<EffectiveRoleAccess> {
    return { active: false, permissions: [], state: defaults };
  },
  async saveRolePermissions(
    _role: KorvelRole,
    _permissions: readonly string[],
    _actor?: RoleScope,
    _changedPermission?: string,
  ): Promise<RolePermissionOverride> {
    throw new Error('');
  },
  async setRoleActive(
    role: KorvelRole,
    active: boolean,
    _actor?: RoleScope,
  ): Promise<{ role: KorvelRole; active: boolean; updatedAt: string }> {
    return { role, active, updatedAt: '' };
  },
  async refresh(_scope: RoleScope): Promise<RoleManagementState> {
    return defaults;
  },
  subscribe(_listener: () => void): () => void {
    return () => {};
  },
};
