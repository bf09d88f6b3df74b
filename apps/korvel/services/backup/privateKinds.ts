import '@/apps/korvel/offline/everyRecordKind';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { getQuickPinPermissions } from '@/apps/korvel/services/session/rights/permissionTable';

/**
 * Kinds of records that no PIN opens, such as wages and addresses, with their dataset. Where a cloud has the
 * business they come from there: backups lie on tablets that everybody uses.
 */
export function privateKinds(): ReadonlyMap<string, string> {
  const opened: ReadonlySet<PermissionKey> = new Set(getQuickPinPermissions());
  return new Map(
    recordKinds().flatMap(({ name, options: { access } }) =>
      access && !access.read.some((right) => opened.has(right)) ? [[name, access.dataset] as const] : [],
    ),
  );
}
