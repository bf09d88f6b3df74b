import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

export function WeeklyEmailCard(_props: { branch: BranchScope }) {
  return null;
}
