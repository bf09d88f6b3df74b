import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { AuditActor } from '@/apps/korvel/services/audit/auditLog';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { securityAuditService } from '@/apps/korvel/services/audit/securityAuditService';
import { OWNERS_DEEDS, requireOwnerAtCounter } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import {
  completePinPolicy,
  OWNER_PIN_ACTION_LABELS,
  type OwnerPinAction,
  type OwnerPinPolicy,
  ownerPinPolicyHere,
} from './settingsStores';

export const getOwnerPinPolicy = async (): Promise<OwnerPinPolicy> =>
  (await ownerPinPolicyHere()).load().catch(() => completePinPolicy(null));

export const isOwnerPinRequired = async (action: OwnerPinAction): Promise<boolean> =>
  (await getOwnerPinPolicy())[action] === true;

export async function setOwnerPinRequirement(
  action: OwnerPinAction,
  required: boolean,
  actor?: AuditActor,
): Promise<OwnerPinPolicy> {
  await requireRight('settings.manage');
  if (!required) await requireOwnerAtCounter('fewer_checks');
  return (await ownerPinPolicyHere()).update(async (current) => {
    if (current[action] === required) return current;
    // First, so that none of these changes without a trace.
    await securityAuditService.record('owner_pin_policy_changed', actor);
    return { ...current, [action]: required };
  });
}

/** Says where and by whom an action is asked for. */
export interface OwnerPinGateContext {
  businessId?: string;
  branchId?: string;
  relatedRoute?: string;
  actor?: { id?: string; email?: string; name?: string };
  deviceId?: string;
  /** The very thing that is authorized: "Refund RCP-…". */
  detail?: string;
  /** What the owner reads that they allow, where the name of the action says too little. */
  asked?: string;
  relatedIds?: Readonly<Record<string, string>>;
}

/** Deeds that always take the owner are no choice of the policy's. */
const LABELS = { ...OWNER_PIN_ACTION_LABELS, ...OWNERS_DEEDS, utang_limit: 'Utang limit' };

/** `deed` is the transaction of what was authorized, where that is stored at once. */
export async function recordPinOverride(
  action: keyof typeof LABELS,
  context: OwnerPinGateContext,
  deed?: Together,
): Promise<void> {
  const { businessId, branchId, relatedRoute, relatedIds, actor = {}, deviceId, detail } = context;
  if (!businessId || !branchId) return;
  const label = LABELS[action];
  const event = {
    eventType: 'security.pin_override',
    module: 'Security',
    action: `${label} authorized`,
    summary: `Owner PIN authorized: ${label}`,
    businessId,
    branchId,
    entityType: 'owner_pin',
    entityId: action,
    relatedRoute,
    relatedIds,
    actor,
    source: 'local_offline' as const,
    about: detail,
    deviceId,
    priority: 'critical' as const,
  };
  await mutationAuditService.record(event, deed);
}
