import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { backgroundOf, type DisplayBackgroundOption } from './displayBackgrounds';
import { STORE_RIGHTS } from './settingsRights';
import { backgroundChoices } from './settingsStores';

const DEFAULT_DISPLAY_BACKGROUND = 'gradient-pastel-teal';

export const getDisplayBackground = (id?: string): DisplayBackgroundOption =>
  backgroundOf(id) ?? (backgroundOf(DEFAULT_DISPLAY_BACKGROUND) as DisplayBackgroundOption);

/** A branch that has chosen none has that of its trade. */
const getDefaultDisplayBackground = (verticalId?: BusinessVerticalId): string =>
  verticalId ? `signature-${verticalId}` : DEFAULT_DISPLAY_BACKGROUND;

const listeners = new Set<(businessId: string, branchId: string, id: string) => void>();

/** Keeps what each branch has chosen to lie behind its screens, on this device. */
export const displayPreferenceService = {
  /** Answers the background at once, for the first frame: from memory, or the trade's own. */
  peek: (businessId: string, branchId: string, verticalId?: BusinessVerticalId): string =>
    backgroundChoices.of(businessId, branchId).peek() ?? getDefaultDisplayBackground(verticalId),

  get: async (businessId: string, branchId: string, verticalId?: BusinessVerticalId): Promise<string> =>
    (await backgroundChoices
      .of(businessId, branchId)
      .load()
      .catch(() => null)) ?? getDefaultDisplayBackground(verticalId),

  async set(businessId: string, branchId: string, id: string): Promise<void> {
    if (!backgroundOf(id)) throw new Error('That background is not available.');
    await requireRight(...STORE_RIGHTS);
    await backgroundChoices.of(businessId, branchId).save(id);
    for (const listener of [...listeners]) listener(businessId, branchId, id);
  },

  subscribe(listener: (businessId: string, branchId: string, id: string) => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
