import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

/** A field for each step: two devices that were apart may have marked one each, and both stand. */
type Marks = { [Step in `done_${string}`]?: boolean };

/** How far the setup of a branch is. Its id is the branch's. */
export interface SetupProgress extends BusinessRecord, Marks {
  branchId: string;
}

export const setupProgress = declareRecords<SetupProgress>({
  name: 'onboarding_checklist_progress',
  domains: ['onboarding'],
  survivesReset: true,
  // An owner who only watches has no other right than to see the reports.
  access: {
    ...readers.workspace,
    add: ['settings.manage', 'reports.view'],
    change: ['settings.manage', 'reports.view'],
    remove: [],
  },
  cloud: wholeRecord({ table: 'korvel_onboarding_checklist_progress', order: 26 }),
});
