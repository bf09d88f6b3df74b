import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { type SettingsChange, settingsAuditService } from '@/apps/korvel/services/audit/settingsAuditService';
import { apartInPractice } from '@/apps/korvel/services/session/apartInPractice';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';

/** From where on this device a discount needs the owner's PIN. */
export interface LargeDiscountPolicy {
  mode: 'percent' | 'peso' | 'both';
  percentThreshold: number;
  pesoThreshold: number;
  requireOwnerPin: boolean;
}

const DEFAULTS: LargeDiscountPolicy = {
  mode: 'both',
  percentThreshold: 15,
  pesoThreshold: 500,
  requireOwnerPin: true,
};

function complete(value: unknown): LargeDiscountPolicy {
  const known = (typeof value === 'object' && value ? value : {}) as Partial<Record<string, unknown>>;
  const number = (name: 'percentThreshold' | 'pesoThreshold') =>
    Number.isFinite(known[name]) ? (known[name] as number) : DEFAULTS[name];
  return {
    mode: known.mode === 'percent' || known.mode === 'peso' ? known.mode : 'both',
    percentThreshold: number('percentThreshold'),
    pesoThreshold: number('pesoThreshold'),
    requireOwnerPin: known.requireOwnerPin !== false,
  };
}

const rules = { key: 'korvel.discountPolicy.v1', defaults: () => DEFAULTS, normalize: complete };
const policyHere = apartInPractice(createJsonStore<LargeDiscountPolicy>(rules), rules);

export const getDiscountPolicy = async (): Promise<LargeDiscountPolicy> =>
  (await policyHere()).load().catch(() => DEFAULTS);

/** `percent` is the discount's part of the subtotal. A discount at the threshold itself is not too large. */
export function exceedsThreshold(policy: LargeDiscountPolicy, percent: number, pesos: number): boolean {
  const { mode, percentThreshold, pesoThreshold } = policy;
  return (mode !== 'peso' && percent > percentThreshold) || (mode !== 'percent' && pesos > pesoThreshold);
}

function describe({ mode, percentThreshold, pesoThreshold, requireOwnerPin }: LargeDiscountPolicy): string {
  const percent = mode === 'peso' ? [] : [`>${percentThreshold}%`];
  const peso = mode === 'percent' ? [] : [`>₱${pesoThreshold}`];
  return `${[...percent, ...peso].join(' or ')} · PIN ${requireOwnerPin ? 'on' : 'off'}`;
}

export async function saveDiscountPolicy(
  patch: Partial<LargeDiscountPolicy>,
  actor: SettingsChange['actor'],
): Promise<LargeDiscountPolicy> {
  await requireRight('settings.manage');
  return (await policyHere()).update(async (current) => {
    const next = complete({ ...current, ...patch });
    // First, so that it never changes without a trace.
    await settingsAuditService.record({
      action: 'discount_policy_changed',
      title: 'Large-discount threshold changed',
      previousValue: describe(current),
      newValue: describe(next),
      actor,
    });
    return next;
  });
}
