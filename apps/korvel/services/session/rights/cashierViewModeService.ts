import { ownsBusiness } from '@/apps/korvel/offline/session/roles';
import { sessionGeneration } from '@/apps/korvel/offline/session/sessionMemory';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { JsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { signedInHere } from '@/apps/korvel/services/session/ownStores';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import {
  type CashierViewPolicy,
  DEFAULT_CASHIER_VIEW_POLICY,
  derivePermissionsFromPolicy,
  normalizePolicy,
} from './cashierViewPolicy';
import { cashierViewPolicies, type HandedOver, handOvers } from './cashierViewStores';

const POLICY_VERSION = 4;

/** Turned off once in policies from before version 4, whatever the owner had chosen. */
const RESET_BY_VERSION_4 = [
  'bills',
  'payroll',
  'reports',
  'roles',
  'settings',
  'learningHub',
  'notifications',
  'inventoryEdit',
  'actualCashboxVisible',
] as const;

/** Counter staff work on a device that stays signed in as the owner. */
export interface CashierViewState extends HandedOver {
  policyVersion: number;
  policy: Readonly<CashierViewPolicy>;
}

const ownerView: CashierViewState = {
  active: false,
  policyVersion: POLICY_VERSION,
  policy: DEFAULT_CASHIER_VIEW_POLICY,
};

type Fields = Readonly<Record<string, unknown>>;

const fieldsOf = (value: unknown): Fields =>
  typeof value === 'object' && value !== null ? (value as Fields) : {};

function normalizeEarlier(text: string): CashierViewState {
  let stored: Fields = {};
  try {
    stored = fieldsOf(JSON.parse(text));
  } catch {
    // What nobody can read says nothing.
  }
  const policy = normalizePolicy(fieldsOf(stored.policy));
  const version = typeof stored.policyVersion === 'number' ? stored.policyVersion : 0;
  if (version < POLICY_VERSION) for (const key of RESET_BY_VERSION_4) policy[key] = false;
  return {
    active: stored.active === true,
    ...(typeof stored.enteredAt === 'string' && { enteredAt: stored.enteredAt }),
    ...(typeof stored.enteredIn === 'object' && { enteredIn: stored.enteredIn as BranchScope }),
    policyVersion: POLICY_VERSION,
    policy,
  };
}

/** Only an owner hands a device over: staff who log in on it have their own rights. */
const isOwnersSignIn = (session: KorvelSession | null): session is KorvelSession =>
  session !== null && ownsBusiness(session.role) && !session.atMost;

const EARLIER_KEY = 'korvel.cashierViewMode.v1';

/** Once a device had one view and one list, whoever was signed in: they become those of the owner whose staff stand there. */
async function takeOverEarlier({ businessId }: KorvelSession): Promise<void> {
  const text = await keyValueStore.getItem(EARLIER_KEY);
  if (text === null) return;
  const { policy, policyVersion: _, ...view } = normalizeEarlier(text);
  if ((view.enteredIn?.businessId ?? businessId) === businessId) {
    await (await cashierViewPolicies()).save(policy);
    if (view.active) await (await handOvers()).save(view);
  }
  await keyValueStore.removeItem(EARLIER_KEY);
}

interface Kept {
  view: JsonStore<HandedOver>;
  policy: JsonStore<CashierViewPolicy>;
}

const keptHere = async (): Promise<Kept> => {
  const [view, policy] = await Promise.all([handOvers(), cashierViewPolicies()]);
  return { view, policy };
};

type Listener = (state: CashierViewState) => void;

/** The view that this device shows. It changes at once; the stores follow. */
let shown: CashierViewState | undefined;
/** When `shown` was read, as `sessionGeneration` counts: since then somebody else may have signed in. */
let shownSince: number | undefined;
/** By key: views that a full device could not store. They hold for as long as the app runs. */
const unstored = new Map<string, HandedOver>();
let writing: Promise<unknown> = Promise.resolve();
let stopFollowing: () => void = () => undefined;
const listeners = new Set<Listener>();

function show(state: CashierViewState) {
  shown = state;
  for (const listener of [...listeners]) listener(state);
}

/** Hears of another tab, or of a restored backup. */
function follow({ view, policy }: Kept) {
  stopFollowing();
  const readAgain = () => void read().catch(() => undefined);
  const stops = [view.subscribe(readAgain), policy.subscribe(readAgain)];
  stopFollowing = () => {
    for (const stop of stops) stop();
  };
}

async function read(): Promise<void> {
  const generation = sessionGeneration();
  // What is stored meanwhile is older than what this device shows.
  await writing;
  const session = await signedInHere();
  const isOwners = isOwnersSignIn(session);
  if (isOwners) await takeOverEarlier(session);
  const kept = await keptHere();
  const view = unstored.get(kept.view.key) ?? (await kept.view.load());
  const policy = await kept.policy.load();
  // Somebody has signed in or out meanwhile.
  if (generation !== sessionGeneration()) return read();
  if (generation !== shownSince) follow(kept);
  shownSince = generation;
  const state = { ...(isOwners ? view : { active: false }), policyVersion: POLICY_VERSION, policy };
  if (!sameRecord(state, shown)) show(state);
}

let reading: Promise<void> | undefined;

function put(state: CashierViewState, write: (kept: Kept) => Promise<unknown>): Promise<CashierViewState> {
  show(state);
  const written = keptHere().then(write);
  writing = Promise.allSettled([writing, written]);
  return written.then(() => state);
}

async function storeView({ view: { key, save } }: Kept): Promise<void> {
  const view = unstored.get(key);
  if (!view) return;
  await save(view);
  if (unstored.get(key) === view) unstored.delete(key);
}

/** Nobody waits for the store. */
function switchTo(view: HandedOver, policy: CashierViewPolicy): CashierViewState {
  const state = { ...view, policyVersion: POLICY_VERSION, policy };
  put(state, (kept) => {
    unstored.set(kept.view.key, view);
    return storeView(kept);
  }).catch(() => undefined);
  return state;
}

const changePolicy = (state: CashierViewState, policy: CashierViewPolicy) =>
  put({ ...state, policy }, async (kept) => {
    await kept.policy.save(policy);
    await storeView(kept);
  });

/**
 * Cashier View: the owner is signed in, and somebody else may stand at the device. Their view belongs to the owner's account, the
 * list of what staff may do in it to the business.
 */
export const cashierViewModeService = {
  /** The state of whoever is signed in now. */
  async load(): Promise<CashierViewState> {
    if (shownSince !== sessionGeneration()) {
      reading ??= read().finally(() => {
        reading = undefined;
      });
      await reading.catch(() => undefined);
    }
    return shown ?? ownerView;
  },

  isLoaded: () => shown !== undefined,
  getStateSync: (): CashierViewState => shown ?? ownerView,
  isActiveSync: (): boolean => cashierViewModeService.getStateSync().active,
  getPolicySync: (): Readonly<CashierViewPolicy> => cashierViewModeService.getStateSync().policy,

  /** The rights that Cashier View leaves to an owner; none while it is off. */
  getActivePermissionSetSync(): readonly string[] | undefined {
    const { active, policy } = cashierViewModeService.getStateSync();
    return active ? derivePermissionsFromPolicy(policy) : undefined;
  },

  async enter(enteredIn?: BranchScope): Promise<CashierViewState> {
    const { policy } = await cashierViewModeService.load();
    return switchTo({ active: true, enteredAt: new Date().toISOString(), enteredIn }, policy);
  },

  async exit(): Promise<CashierViewState> {
    const { policy } = await cashierViewModeService.load();
    return switchTo({ active: false }, policy);
  },

  /**
   * Keeps the view for the account that is signed in, once the cloud has named it: it may be one of which this device remembers
   * another view, and nobody has come or gone.
   */
  async goOnWith({ policy, policyVersion: _, ...view }: CashierViewState): Promise<void> {
    switchTo(view, policy);
    await writing;
  },

  /** Whoever is signed in has just proved that it is them, by their password or the Owner PIN. */
  async exitForOwner(): Promise<void> {
    if ((await cashierViewModeService.load()).active) await cashierViewModeService.exit();
  },

  async updatePolicy(changes: Partial<CashierViewPolicy>): Promise<CashierViewState> {
    const current = await cashierViewModeService.load();
    return changePolicy(current, normalizePolicy({ ...current.policy, ...changes }));
  },

  async resetPolicy(): Promise<CashierViewState> {
    return changePolicy(await cashierViewModeService.load(), DEFAULT_CASHIER_VIEW_POLICY);
  },

  subscribe(listener: Listener): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
