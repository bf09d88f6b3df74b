export interface WorkspacePricingUpdate {
  id: string;
  itemName: string;
  branchNames: readonly string[];
  updatedItems: number;
}

const listeners = new Set<(update: WorkspacePricingUpdate) => void>();

/** Tells the screens that a price of the main branch has reached the other branches. */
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
