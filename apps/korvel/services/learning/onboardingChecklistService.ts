import { type SetupProgress, setupProgress } from '@/apps/korvel/offline/learning/setupRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';

export interface OnboardingChecklistProgress {
  completedItemIds: readonly string[];
  /** "cloud" once the owner's other devices can see it. */
  source: 'local' | 'cloud';
  updatedAt?: string;
}

const fieldOf = (itemId: string) => `done_${itemId}` as const;

async function change(branch: BranchScope, marks: (known: SetupProgress) => Partial<SetupProgress>) {
  await requireRight('settings.manage', 'reports.view');
  const { businessId, branchId } = branch;
  await writeTogether(async (together) => {
    const none = { id: branchId, businessId, branchId, updatedAt: '' };
    const known = (await setupProgress.get(branch, branchId, together)) ?? none;
    await setupProgress.save([{ ...known, ...marks(known) }], together);
  });
}

/** Which steps of its setup a branch has done. It works offline, and all of the owner's devices hear of it. */
export const onboardingChecklistService = {
  async load(branch: BranchScope): Promise<OnboardingChecklistProgress> {
    const { businessId, branchId } = branch;
    const [known, [copy]] = await Promise.all([
      setupProgress.get(branch, branchId),
      setupProgress.sync.copies(businessId, [branchId]),
    ]);
    return {
      completedItemIds: Object.entries(known ?? {}).flatMap(([field, isDone]) =>
        field.startsWith('done_') && isDone === true ? field.slice('done_'.length) : [],
      ),
      source: copy && copy.base === null ? 'cloud' : 'local',
      updatedAt: known?.updatedAt,
    };
  },

  setItem: (branch: BranchScope, itemId: string, completed: boolean): Promise<void> =>
    change(branch, () => ({ [fieldOf(itemId)]: completed })),

  reset: (branch: BranchScope): Promise<void> =>
    change(branch, (known) =>
      Object.fromEntries(
        Object.keys(known)
          .filter((field) => field.startsWith('done_'))
          .map((field) => [field, false]),
      ),
    ),
};
