import { createJsonStore, createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import { createOwnStore } from '@/apps/korvel/services/session/ownStores';
import { backgroundOf } from './displayBackgrounds';

export const backgroundChoices = createJsonStoreFamily<string | null>({
  prefix: 'ortano:',
  keyOf: (businessId, branchId) => `ortano:${businessId}:${branchId}:display-background:v1`,
  defaults: () => null,
  normalize: (stored) => backgroundOf(stored)?.id ?? null,
});

const QUICK_LINKS = 'korvel.duvozoz.dashboard.quick-links.v1:';

export const quickLinkChoices = createJsonStoreFamily<'visible' | 'hidden'>({
  prefix: QUICK_LINKS,
  keyOf: (businessId, branchId) => `${QUICK_LINKS}${businessId}:${branchId}`,
  defaults: () => 'visible',
  normalize: (stored) => (stored === 'hidden' ? 'hidden' : 'visible'),
});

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

/** Which actions ask for the owner's PIN. */
export type OwnerPinPolicy = Record<OwnerPinAction, boolean>;

/** An action that nobody has switched off asks. */
export function completePinPolicy(stored: unknown): OwnerPinPolicy {
  const known = (typeof stored === 'object' ? stored : null) as Partial<OwnerPinPolicy> | null;
  return Object.fromEntries(
    OWNER_PIN_ACTIONS.map((action) => [action, known?.[action] !== false]),
  ) as OwnerPinPolicy;
}

/** What asks for the owner's PIN in the business at hand. A practice shop has rules of its own: people try there what the PIN is for. */
export const ownerPinPolicyHere = createOwnStore<OwnerPinPolicy>({
  key: 'korvel.ownerPinPolicy.v1',
  owner: 'business',
  defaults: () => completePinPolicy(null),
  normalize: completePinPolicy,
});

/**
 * The salts of Owner PINs that were set on this device, by branch, until somebody types another one here that holds. Two devices which
 * have yet to hear of each other may each be given one, and only one of the two holds.
 */
export const pinsSetHere = createJsonStore<Readonly<Record<string, string>>>({
  key: 'korvel.pinsSetHere.v1',
  defaults: () => ({}),
  owner: 'installation',
});
