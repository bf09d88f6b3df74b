export interface WorkspacePricingUpdate {
  id: string;
  /** Absent: many prices were changed at once. */
  itemName?: string;
  branchNames: readonly string[];
  updatedItems: number;
  /** Changed in the main branch; otherwise that one's prices were put back. */
  authoritative: boolean;
}

const listeners = new Set<(update: WorkspacePricingUpdate) => void>();

/** Tells the screens what has become of a new price in the branches. */
export function publishWorkspacePricingUpdate(update: Omit<WorkspacePricingUpdate, 'id'>): void {
  const published = { ...update, id: `pricing-${Date.now()}` };
  for (const listener of [...listeners]) listener(published);
}

export function subscribeWorkspacePricingUpdates(
  listener: (update: WorkspacePricingUpdate) => void,
): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
