import type { BranchRecord } from '@/apps/korvel/offline/workspace/records';

export type { BranchRecord } from '@/apps/korvel/offline/workspace/records';

export const branchService = {
  async listBranches(_businessId: string): Promise<BranchRecord[]> {
    return [];
  },
  async renameBranch(_businessId: string, _branchId: string, _name: string): Promise<BranchRecord> {
    throw new Error('Not built yet.');
  },
  async archiveCachedBranch(_businessId: string, _branchId: string): Promise<BranchRecord[]> {
    return [];
  },
  async getCachedBranches(_businessId: string): Promise<BranchRecord[]> {
    return [];
  },
  async seedCachedBranches(_businessId: string, _branches: readonly BranchRecord[]): Promise<void> {},
  async listTransferBranches(_businessId: string): Promise<BranchRecord[]> {
    return [];
  },
  async refreshTransferBranches(_businessId: string): Promise<BranchRecord[]> {
    return [];
  },
  subscribeTransferBranches(_businessId: string, _listener: (branches: BranchRecord[]) => void): () => void {
    return () => {};
  },
};
