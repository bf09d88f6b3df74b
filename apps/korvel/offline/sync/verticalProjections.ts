/*
 * Turns pulled rows into changes for the state store, where a branch's records are kept in tables
 * with index fields for paging. A lookup by entity type gives the scope, the table and the
 * function that derives the index from a record. Rows are taken newest first, those of other
 * kinds, businesses or branches are dropped, and the rest are gathered by scope into batches.
 */
import type { StateRowChange } from './businessModuleStateStore';
import { changedAtOf, type PulledVerticalRow } from './mergeVerticalRows';
import type { VerticalRecord } from './verticalRecords';

/** Where the paged copies of a branch's vertical records live in the state store. */
export const foodServiceProjectionScope = (businessId: string, branchId: string) => ({
  module: 'shared',
  businessId,
  branchId,
  dataset: 'food_service',
});

export const fitnessProjectionScope = (businessId: string, branchId: string) => ({
  module: 'fitness',
  businessId,
  branchId,
  dataset: 'fitness',
});

export const laundryProjectionScope = (businessId: string, branchId: string) => ({
  module: 'laundry',
  businessId,
  branchId,
  dataset: 'laundry',
});

type RowIndex = NonNullable<StateRowChange['index']>;

interface Projection {
  /**
   * Holds the function and not its result: business and branch are known only when rows are
   * projected, and the function itself is the key by which changes are grouped.
   */
  scope: typeof foodServiceProjectionScope;
  table: string;
  /**
   * The branch is passed along for records that name none, such as a laundry service that is
   * grouped by branch.
   */
  describe(record: VerticalRecord, branchId: string): { updatedAt?: string; index: RowIndex };
}

const text = (value: unknown): string => (value == null ? '' : String(value));
/**
 * Keeps a missing value undefined, so that it is not indexed as an empty text.
 */
const optional = (value: unknown): string | undefined => (value == null ? undefined : String(value));
/**
 * A missing value keeps its place as an empty word, so the text can contain two spaces in a row.
 */
const words = (...values: unknown[]) => values.map(text).join(' ');
/**
 * A record without the flag counts as inactive.
 */
const activity = (record: VerticalRecord) => (record.active ? 'active' : 'inactive');

/**
 * Uses one time both as the age of the row and as its sort key, so these kinds page in order of
 * their last update.
 */
function byUpdate(record: VerticalRecord, index: Omit<RowIndex, 'sortAt'>) {
  return { updatedAt: record.updatedAt, index: { sortAt: record.updatedAt, ...index } };
}

const PROJECTIONS: Record<string, Projection> = {
  fitness_entitlement: {
    scope: fitnessProjectionScope,
    table: 'korvel_fitness_entitlements',
    describe: (record) =>
      byUpdate(record, {
        groupId: optional(record.customerId),
        kind: optional(record.kind),
        status: optional(record.status),
        searchText: words(record.customerName, record.customerId, record.planName),
      }),
  },
  laundry_service: {
    scope: laundryProjectionScope,
    table: 'laundry_services',
    describe: (record, branchId) =>
      byUpdate(record, {
        groupId: record.branchId || branchId,
        kind: optional(record.category),
        status: activity(record),
        searchText: words(record.name, record.category, record.pricingUnit),
      }),
  },
  laundry_order: {
    scope: laundryProjectionScope,
    table: 'laundry_orders',
    describe: (record) => {
      // Anything but a list counts as no services; the search text then ends with the customer's
      // phone.
      const services = Array.isArray(record.services) ? (record.services as VerticalRecord[]) : [];
      return byUpdate(record, {
        groupId: optional(record.customerId),
        kind: optional(record.priority),
        status: optional(record.status),
        searchText: words(
          record.ticketNumber,
          record.customerName,
          record.customerPhone,
          ...services.map((service) => service.name),
        ),
      });
    },
  },
  menu_item: {
    scope: foodServiceProjectionScope,
    table: 'menu_items',
    describe: (record) =>
      byUpdate(record, {
        groupId: optional(record.categoryName),
        kind: 'menu_item',
        status: activity(record),
        searchText: words(record.categoryName, record.productId),
      }),
  },
  recipe: {
    scope: foodServiceProjectionScope,
    table: 'recipes',
    describe: (record) => {
      // The first time that is present decides, from the end of validity back to the creation. A
      // recipe with effectiveFrom and createdAt alone sorts by effectiveFrom.
      const time =
        record.effectiveTo ?? record.activationApprovedAt ?? record.effectiveFrom ?? record.createdAt;
      return {
        updatedAt: optional(time),
        index: {
          sortAt: optional(time),
          groupId: optional(record.menuProductId),
          kind: optional(record.sizeLabel),
          status: optional(record.status),
          searchText: words(record.menuProductId, record.sizeLabel),
        },
      };
    },
  },
  modifier_group: {
    scope: foodServiceProjectionScope,
    table: 'modifier_groups',
    // Groups sort by their chosen position instead of a time. The key is compared as text, where
    // '12' would come before '7'; padded to ten digits, '0000000007' comes before '0000000012'. A
    // group without a position gets ten zeros and sorts first.
    describe: (record) => ({
      updatedAt: new Date().toISOString(),
      index: {
        sortAt: text(record.sortOrder).padStart(10, '0'),
        kind: 'modifier_group',
        status: activity(record),
        searchText: text(record.name),
      },
    }),
  },
};

/**
 * The changes keep the newest-first order of the rows, and a batch has at least one change.
 */
export interface ProjectionBatch {
  scope: ReturnType<typeof foodServiceProjectionScope>;
  changes: StateRowChange[];
}

/** What pulled rows mean for the paged copies of a branch, one batch a scope. */
export function projectVerticalRows(
  businessId: string,
  branchId: string,
  rows: readonly PulledVerticalRow[],
): ProjectionBatch[] {
  // The keys are the scope functions themselves. A projection with a further scope needs an entry
  // here, or the optional call below would drop its changes without an error. The order of the
  // entries is the order of the batches.
  const changesOf = new Map<Projection['scope'], StateRowChange[]>([
    [fitnessProjectionScope, []],
    [laundryProjectionScope, []],
    [foodServiceProjectionScope, []],
  ]);
  // Sorts a copy, because the caller's rows are read-only. Several rows of one entity each become
  // a change, the newest first.
  for (const row of [...rows].sort((a, b) => changedAtOf(b) - changedAtOf(a))) {
    const projection = PROJECTIONS[row.entityType];
    const record = row.payload;
    if (!projection) continue;
    // A record that names no business or branch counts as belonging to the one being pulled. An
    // empty branch counts as none, but an empty business does not. Deletions have to pass this
    // check too.
    if ((record.businessId ?? businessId) !== businessId || (record.branchId || branchId) !== branchId)
      continue;
    const { table } = projection;
    // A deletion is identified by the row and an upsert by its record, so the payload of an upsert
    // must carry an id.
    changesOf.get(projection.scope)?.push(
      row.operation === 'delete'
        ? { table, entityId: row.entityId, deleted: true }
        : {
            table,
            entityId: String(record.id),
            record,
            deleted: false,
            ...projection.describe(record, branchId),
          },
    );
  }
  return [...changesOf]
    .filter(([, changes]) => changes.length > 0)
    .map(([scope, changes]) => ({ scope: scope(businessId, branchId), changes }));
}
