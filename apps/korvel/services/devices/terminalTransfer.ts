import { takePosUnit } from '@/apps/korvel/offline/devices/posUnit';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';
import type { PosUnit } from './deviceStores';
import { tellPosUnit } from './posUnitService';

export interface TerminalTransfer extends BranchScope {
  unit: Pick<PosUnit, 'id' | 'name'>;
  /** Whose shift is open there. */
  fromCashier?: string;
  /** The transfer goes on although another device still works there. */
  isForced: boolean;
}

/** This device sells as that counter from now on, with its drawer and its shift. What can't be recorded doesn't happen. */
export async function takeOverTerminal(transfer: TerminalTransfer): Promise<void> {
  const { businessId, branchId, unit, fromCashier, isForced } = transfer;
  const action = isForced ? 'Forced takeover' : 'POS transfer';
  await carryOut({
    right: 'settings.manage',
    work: async () => undefined,
    event: () => ({
      eventType: isForced ? 'pos.terminal_forced_takeover' : 'pos.terminal_transfer',
      module: 'POS',
      action,
      summary: `${action} · ${unit.name}`,
      businessId,
      branchId,
      entityType: 'pos_terminal',
      entityId: unit.id,
      relatedRoute: '/korvel/pos-terminals',
      relatedIds: { posUnitId: unit.id },
      outcome: 'success',
      ...(fromCashier && { after: { fromCashier } }),
      priority: 'critical',
    }),
  });
  await takePosUnit(branchId, unit.id);
  // Without a network the list of terminals tells it later.
  await tellPosUnit({ businessId, branchId }).catch(() => undefined);
}
