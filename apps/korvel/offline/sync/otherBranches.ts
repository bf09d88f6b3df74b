import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

type Fields = Record<string, unknown>;

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

/** True for a record that says itself that it belongs to another branch, or to the business as a whole. */
function belongsElsewhere(record: Fields, scope: BranchScope): boolean {
  const businessId = record.businessId ?? record.business_id;
  const branchId = record.branchId ?? record.branch_id;
  if (!businessId && !branchId) return false;
  return (Boolean(businessId) && businessId !== scope.businessId) || branchId !== scope.branchId;
}

/**
 * What remains of a stored value of several branches when one of them is reset: the records that belong
 * elsewhere, in the lists and maps where they stand. Undefined when there is none.
 */
export function keepOtherBranches(value: unknown, scope: BranchScope): unknown {
  if (!isObject(value)) return undefined;
  if (Array.isArray(value)) {
    const kept = value.filter((record) => isObject(record) && belongsElsewhere(record, scope));
    return kept.length > 0 ? kept : undefined;
  }
  if (belongsElsewhere(value, scope)) return value;
  const parts = Object.entries(value).map(([field, part]) => ({
    field,
    part,
    kept: keepOtherBranches(part, scope),
  }));
  if (parts.every(({ kept }) => kept === undefined)) return undefined;
  // Lists stay, if empty; what is no record (a version, a setting) stays with the records it describes.
  return Object.fromEntries(
    parts
      .map(({ field, part, kept }) => [field, kept ?? (Array.isArray(part) ? [] : part)] as const)
      .filter(([, part]) => part !== undefined),
  );
}
