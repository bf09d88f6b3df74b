import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';

/** Who may change how the shop looks and what it prints. */
export const STORE_RIGHTS: readonly PermissionKey[] = ['store_profile.manage', 'settings.manage'];
/** Who may change what money and safety depend on. */
export const SETTINGS_RIGHTS: readonly PermissionKey[] = ['settings.manage'];
