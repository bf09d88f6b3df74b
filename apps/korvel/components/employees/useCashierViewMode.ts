import { useEffect, useSyncExternalStore } from 'react';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { deriveActionsFromPolicy } from '@/apps/korvel/services/session/rights/cashierViewPolicy';

/** Draws its screen anew whenever Cashier View or its policy changes. */
export function useCashierViewMode() {
  const { active, policy } = useSyncExternalStore(
    cashierViewModeService.subscribe,
    cashierViewModeService.getStateSync,
    cashierViewModeService.getStateSync,
  );
  useEffect(() => {
    void cashierViewModeService.load();
  }, []);
  return {
    active,
    policy,
    actions: deriveActionsFromPolicy(policy),
    updatePolicy: cashierViewModeService.updatePolicy,
    resetPolicy: cashierViewModeService.resetPolicy,
  };
}
