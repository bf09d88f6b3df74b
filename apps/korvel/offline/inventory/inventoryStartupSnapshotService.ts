import { createSnapshotStore } from '@/apps/korvel/offline/store/snapshotStore';
import { inventoryRepository } from './inventoryRepository';
import type { InventoryRow } from './records';

const MAX_ROWS = 80;
const PREFIX = 'korvel.inventory-screen.snapshot.v2:';

/** The scope "supplies" leaves out what is made from other stock. */
function ofScope(rows: readonly InventoryRow[], scope: string): InventoryRow[] {
  const isSupply = ({ inventoryPolicy, itemKind }: InventoryRow) =>
    inventoryPolicy !== 'recipe' && (itemKind !== 'menu_item' || inventoryPolicy === 'direct');
  return (scope === 'supplies' ? rows.filter(isSupply) : rows).slice(0, MAX_ROWS);
}

const snapshots = createSnapshotStore<InventoryRow[]>({
  prefix: PREFIX,
  keyOf: (businessId, branchId, scope) => `${PREFIX}${businessId}:${branchId}:${scope}`,
  normalize(stored, key) {
    const rows = Array.isArray(stored) ? ofScope(stored, key.slice(key.lastIndexOf(':') + 1)) : [];
    return rows.length > 0 ? rows : null;
  },
});

const builds = new Map<string, Promise<InventoryRow[]>>();

/** The first rows of a branch's stock list, for the inventory screen to show before stock has been worked out. */
export const inventoryStartupSnapshotService = {
  peek: (businessId: string, branchId: string, scope: string): InventoryRow[] | null =>
    snapshots.peek(businessId, branchId, scope),

  /** Shown at once from now on, without being stored. */
  prime: (
    businessId: string,
    branchId: string,
    scope: string,
    rows: readonly InventoryRow[],
  ): InventoryRow[] => snapshots.prime(ofScope(rows, scope), businessId, branchId, scope),

  load: async (businessId: string, branchId: string, scope: string): Promise<InventoryRow[]> =>
    (await snapshots.load(businessId, branchId, scope)) ?? [],

  save: (
    businessId: string,
    branchId: string,
    scope: string,
    rows: readonly InventoryRow[],
  ): Promise<InventoryRow[]> => snapshots.save(ofScope(rows, scope), businessId, branchId, scope),

  /** Screens that ask at the same time share one build. */
  loadOrBuild(businessId: string, branchId: string, scope: string): Promise<InventoryRow[]> {
    const key = [businessId, branchId, scope].join(':');
    async function build() {
      const known = await inventoryStartupSnapshotService.load(businessId, branchId, scope);
      if (known.length > 0) return known;
      const page = await inventoryRepository.listInventoryCursorPage({
        businessId,
        branchId,
        limit: MAX_ROWS,
      });
      return inventoryStartupSnapshotService.save(businessId, branchId, scope, page.rows);
    }
    const running = builds.get(key) ?? build().finally(() => builds.delete(key));
    builds.set(key, running);
    return running;
  },

  async prewarm(
    businessId: string,
    branchId: string,
  ): Promise<[all: InventoryRow[], supplies: InventoryRow[]]> {
    const all = await inventoryStartupSnapshotService.loadOrBuild(businessId, branchId, 'all');
    const supplies = await inventoryStartupSnapshotService.load(businessId, branchId, 'supplies');
    if (supplies.length > 0) return [all, supplies];
    return [all, await inventoryStartupSnapshotService.save(businessId, branchId, 'supplies', all)];
  },
};
