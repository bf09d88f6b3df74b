import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { AuditActor } from '@/apps/korvel/services/audit/auditLog';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { securityAuditService } from '@/apps/korvel/services/audit/securityAuditService';
import { apartInPractice } from '@/apps/korvel/services/session/apartInPractice';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';

export const OWNER_PIN_ACTION_LABELS = {
  refunds: 'Refunds',
  voids: 'Voids',
  discounts: 'Discounts',
  cash_adjustments: 'Cash adjustments',
  shift_transfers: 'Shift transfers',
  pos_transfer: 'POS transfer',
  forced_takeover: 'Forced takeover',
  device_removal: 'Device removal',
} as const;

export type OwnerPinAction = keyof typeof OWNER_PIN_ACTION_LABELS;
export const OWNER_PIN_ACTIONS = Object.keys(OWNER_PIN_ACTION_LABELS) as OwnerPinAction[];

/** Which actions ask for the owner's PIN on this device. */
export type OwnerPinPolicy = Record<OwnerPinAction, boolean>;

/** An action that nobody has switched off asks. */
function complete(stored: unknown): OwnerPinPolicy {
  const known = (typeof stored === 'object' ? stored : null) as Partial<OwnerPinPolicy> | null;
  return Object.fromEntries(
    OWNER_PIN_ACTIONS.map((action) => [action, known?.[action] !== false]),
  ) as OwnerPinPolicy;
}

const rules = { key: 'korvel.ownerPinPolicy.v1', defaults: () => complete(null), normalize: complete };
const policyHere = apartInPractice(createJsonStore<OwnerPinPolicy>(rules), rules);

export const getOwnerPinPolicy = async (): Promise<OwnerPinPolicy> =>
  (await policyHere()).load().catch(() => complete(null));

export const isOwnerPinRequired = async (action: OwnerPinAction): Promise<boolean> =>
  (await getOwnerPinPolicy())[action] === true;

export async function setOwnerPinRequirement(
  action: OwnerPinAction,
  required: boolean,
  actor?: AuditActor,
): Promise<OwnerPinPolicy> {
  await requireRight('settings.manage');
  return (await policyHere()).update(async (current) => {
    if (current[action] === required) return current;
    // First, so that none of these changes without a trace.
    await securityAuditService.record('owner_pin_policy_changed', actor);
    return { ...current, [action]: required };
  });
}

/** Where and by whom an action is asked for. */
export interface OwnerPinGateContext {
  businessId?: string;
  branchId?: string;
  relatedRoute?: string;
  actor?: { id?: string; email?: string; name?: string };
  deviceId?: string;
  /** What exactly is authorized: "Refund RCP-…". */
  detail?: string;
  relatedIds?: Readonly<Record<string, string>>;
}

/** What always takes the owner is no choice of the policy's. */
const LABELS = { ...OWNER_PIN_ACTION_LABELS, utang_limit: 'Utang limit' };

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
