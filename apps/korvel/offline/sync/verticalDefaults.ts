/*
 * Turns whatever was stored into a payload whose known lists are arrays and whose older
 * conversions and recipes have been completed. Stored fields are laid over an empty payload, what
 * is not an array is replaced, and the two lists with completion rules then go through them record
 * by record. Object identity survives wherever nothing was missing, so callers can compare by
 * reference.
 */
import type {
  RecipeVersion,
  UnitConversion,
  VerticalListName,
  VerticalLists,
  VerticalPosCache,
  VerticalRecord,
} from './verticalRecords';

const DIMENSIONS = { g: 'weight', ml: 'volume', pc: 'count', m: 'length' } as const;

/**
 * A missing or unlisted unit falls through to 'time': 'ml' gives 'volume', undefined gives 'time'.
 */
const dimensionOf = (unit: string | undefined) =>
  unit !== undefined && unit in DIMENSIONS ? DIMENSIONS[unit as keyof typeof DIMENSIONS] : 'time';

/** What records of earlier versions lack. A complete record comes back as the very same object. */
const COMPLETIONS: {
  [L in VerticalListName]?: (record: VerticalLists[L][number]) => VerticalLists[L][number];
} = {
  // A precision of 0 counts as present, while an empty string in the other two fields counts as
  // missing.
  unitConversions: (record: UnitConversion) =>
    record.dimensionalType && record.effectiveFrom && record.precision != null
      ? record
      : {
          ...record,
          dimensionalType: record.dimensionalType || dimensionOf(record.toUnit),
          effectiveFrom: record.effectiveFrom || record.createdAt || new Date().toISOString(),
          precision: record.precision ?? 3,
        },
  // Just a literal true makes a recipe active; one with neither a status nor the flag becomes
  // archived.
  recipes: (record: RecipeVersion) =>
    record.status ? record : { ...record, status: record.active === true ? 'active' : 'archived' },
};

export function completeVerticalRecord(list: VerticalListName, record: VerticalRecord): VerticalRecord {
  const complete = COMPLETIONS[list] as ((record: VerticalRecord) => VerticalRecord) | undefined;
  return complete ? complete(record) : record;
}

function completeList<T extends VerticalRecord>(list: VerticalListName, records: T[]): T[] {
  if (!COMPLETIONS[list]) return records;
  let completed: T[] | null = null;
  records.forEach((record, index) => {
    const complete = completeVerticalRecord(list, record) as T;
    if (complete === record) return;
    // The array is copied at the first record that had to be completed, so the caller's array is
    // not written to.
    completed ??= [...records];
    completed[index] = complete;
  });
  return completed ?? records;
}

export const emptyVerticalPosCache = (): VerticalPosCache => ({
  version: 1,
  unitConversions: [],
  recipes: [],
  modifierGroups: [],
  menuItems: [],
  hardwareQuotations: [],
  fitnessEntitlements: [],
  clinicServiceOrders: [],
  laundryServices: [],
  laundryOrders: [],
  auditEvents: [],
  preparationJournals: [],
  inventoryPolicies: [],
  inventoryCostStates: [],
  parties: [],
  clinicPrivacyPolicies: [],
  capabilityGrants: [],
  numberingPolicies: [],
  retentionPolicies: [],
  syncQueue: [],
  updatedAt: new Date().toISOString(),
});

/** Fills in what is missing; lists and records that lack nothing stay the same objects. */
export function normalizeVerticalPosCache(stored: unknown): VerticalPosCache {
  const empty = emptyVerticalPosCache();
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return empty;
  // Stored fields win over the empty ones, and fields unknown to this version are carried along. A
  // stored null wins as well, which is why the lists are checked again below.
  const payload = { ...empty, ...(stored as Partial<VerticalPosCache>) };
  payload.version = 1;
  payload.updatedAt ||= empty.updatedAt;
  for (const name of Object.keys(empty) as Array<keyof VerticalPosCache>) {
    if (name !== 'version' && name !== 'updatedAt' && !Array.isArray(payload[name])) {
      Object.assign(payload, { [name]: [] });
    }
  }
  payload.unitConversions = completeList('unitConversions', payload.unitConversions);
  payload.recipes = completeList('recipes', payload.recipes);
  return payload;
}
