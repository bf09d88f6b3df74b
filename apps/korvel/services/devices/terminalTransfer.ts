import { takePosUnit } from '@/apps/korvel/offline/devices/posUnit';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import type { PosUnit } from './posUnitService';

export interface TerminalTransfer extends BranchScope {
  unit: Pick<PosUnit, 'id' | 'name'>;
  /** Whose shift is open there. */
  fromCashier?: string;
  /** Another device still works there. */
  isForced: boolean;
}

/** This device sells as that counter from now on, with its drawer and its shift. Fails, and changes nothing, without its entry in the trail. */
export async function takeOverTerminal({
  businessId,
  branchId,
  unit,
  fromCashier,
  isForced,
}: TerminalTransfer): Promise<void> {
  const { userId: id, email, firstName: name } = await requireRight('settings.manage');
  const action = isForced ? 'Forced takeover' : 'POS transfer';
  const event = {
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
    actor: { id, email, name },
    source: 'local_offline' as const,
    outcome: 'success' as const,
    ...(fromCashier && { after: { fromCashier } }),
    priority: 'critical' as const,
  };
  await writeTogether((together) => mutationAuditService.record(event, together));
  await takePosUnit(unit.id);
}
