import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { type MonitorStatus, tellBranchWatchers, watchBranch } from './monitorChannel';

/** Tells an owner on another device what happens in a branch. */
export const crossDeviceMonitoringService = {
  subscribe: (
    businessId: string,
    branchId: string,
    onChange?: (dataset: string) => void,
    onStatus?: (status: MonitorStatus) => void,
  ): (() => void) => watchBranch(businessId, branchId, { onChange, onStatus }),

  clearScopeAfterReset(businessId: string, branchId: string): void {
    tellBranchWatchers(businessId, branchId, [
      'transactions',
      'timeline',
      'notifications',
      'cashboxes',
      'features',
      'inventory',
      'remittances',
      'payroll',
    ]);
    cacheAsideService.publish([
      'transactions',
      'cashbox',
      'sales_summary',
      'reports',
      'timeline',
      'notifications',
      'operations',
      'payroll',
      'customers',
      'inventory',
    ]);
  },
};
