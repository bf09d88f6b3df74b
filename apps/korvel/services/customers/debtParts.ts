import type { DebtPart } from '@/apps/korvel/offline/customers/debtPart';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';

const found = require.context('..', true, /\/\w+DebtPart\.ts$/);

/** Every way in which customers come to owe a branch, as it is declared beside each domain. */
export const debtParts: readonly DebtPart[] = found
  .keys()
  .sort()
  .flatMap((file) => Object.values(found(file) as Record<string, DebtPart>));

/** Whoever has one of these sees some of what customers owe. */
export const debtRights: readonly PermissionKey[] = [...new Set(debtParts.flatMap((part) => part.for))];
