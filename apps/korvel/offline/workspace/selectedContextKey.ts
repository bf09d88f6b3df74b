import { keyValueStore } from '@/platform/storage/keyValueStore';

export const KORVEL_SELECTED_CONTEXT_KEY = 'korvel.selectedBusinessBranch.v1';

/** The selected business as it is stored, without a look at the rest of the selection. */
export async function readStoredSelectedBusinessId(): Promise<string | null> {
  try {
    const stored: unknown = JSON.parse((await keyValueStore.getItem(KORVEL_SELECTED_CONTEXT_KEY)) ?? 'null');
    if (typeof stored !== 'object' || stored === null || !('businessId' in stored)) return null;
    const { businessId } = stored;
    return typeof businessId === 'string' && businessId.trim() ? businessId : null;
  } catch {
    return null;
  }
}
