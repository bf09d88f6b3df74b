import { countVerticalQueue, pushVerticalQueue } from '@/apps/korvel/services/sync/verticalOutbox';
import { pullVerticalProjectionChanges } from '@/apps/korvel/services/sync/verticalSync';

/** What the vertical editions do with their records. The editions' own operations join it with their screens. */
export const verticalPosService = {
  getPendingSyncCount: countVerticalQueue,
  syncPending: pushVerticalQueue,
  pullVerticalProjectionChanges,
};
