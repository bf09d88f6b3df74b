import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

type FollowReset = (reset: BranchScope & { epoch: number }) => Promise<unknown>;
let follow: FollowReset = async () => undefined;

/** The sync knows how a branch is emptied that was reset elsewhere. */
export function letSyncFollowResets(followReset: FollowReset): void {
  follow = followReset;
}

export const followReset: FollowReset = (reset) => follow(reset);
