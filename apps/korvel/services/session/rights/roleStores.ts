import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { DEFAULT_ACTIVE_ROLES, DEFAULT_ROLE_STATE, type RoleManagementState } from './roleRights';

const listOf = <T>(value: readonly T[] | undefined): readonly T[] => (Array.isArray(value) ? value : []);

export const roleSettings = createJsonStore<RoleManagementState>({
  key: 'korvel.roleManagement.settings.v1',
  defaults: () => DEFAULT_ROLE_STATE,
  normalize(stored) {
    const state = stored as Partial<RoleManagementState>;
    return {
      overrides: listOf(state.overrides),
      activeRoles: { ...DEFAULT_ACTIVE_ROLES, ...state.activeRoles },
      auditRecords: listOf(state.auditRecords),
    };
  },
});
