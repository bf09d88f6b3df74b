/** Readies what the till and the stock screens open from. They are loaded here so that the start does not wait. */
export async function warmStartupSnapshots(businessId: string, branchId: string): Promise<void> {
  await Promise.allSettled([
    import('@/apps/korvel/offline/catalog/posCatalogSnapshotService').then((module) =>
      module.posCatalogSnapshotService.prewarm(businessId, branchId),
    ),
    import('@/apps/korvel/offline/inventory/inventoryStartupSnapshotService').then((module) =>
      module.inventoryStartupSnapshotService.prewarm(businessId, branchId),
    ),
  ]);
}
