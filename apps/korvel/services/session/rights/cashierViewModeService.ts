import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type CashierViewPolicy,
  DEFAULT_CASHIER_VIEW_POLICY,
  derivePermissionsFromPolicy,
} from './cashierViewPolicy';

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
export interface CashierViewState {
  active: boolean;
  enteredAt?: string;
  /** Whose PIN leads back: a cashier may have turned to another branch since, which has none. */
  enteredIn?: BranchScope;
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

function normalizePolicy(flags: Fields): CashierViewPolicy {
  const policy = { ...DEFAULT_CASHIER_VIEW_POLICY };
  for (const key of Object.keys(policy) as Array<keyof CashierViewPolicy>) {
    const flag = flags[key];
    if (typeof flag === 'boolean') policy[key] = flag;
  }
  return policy;
}

let foundOldVersion = false;

function normalizeState(value: unknown): CashierViewState {
  const stored = fieldsOf(value);
  const policy = normalizePolicy(fieldsOf(stored.policy));
  const version = typeof stored.policyVersion === 'number' ? stored.policyVersion : 0;
  foundOldVersion = version < POLICY_VERSION;
  if (foundOldVersion) for (const key of RESET_BY_VERSION_4) policy[key] = false;
  return {
    active: stored.active === true,
    ...(typeof stored.enteredAt === 'string' && { enteredAt: stored.enteredAt }),
    ...(typeof stored.enteredIn === 'object' && { enteredIn: stored.enteredIn as BranchScope }),
    policyVersion: POLICY_VERSION,
    policy,
  };
}

const store = createJsonStore<CashierViewState>({
  key: 'korvel.cashierViewMode.v1',
  owner: 'installation',
  defaults: () => ownerView,
  normalize: normalizeState,
});

type Listener = (state: CashierViewState) => void;

/** The view that this device shows. It changes at once; the store follows. */
let shown: CashierViewState | undefined;
let writing = 0;
const listeners = new Set<Listener>();

function show(state: CashierViewState) {
  shown = state;
  for (const listener of [...listeners]) listener(state);
}

// Hears of another tab, or of a restored backup. While this device writes, what is stored is older than what
// it shows.
store.subscribe((state) => {
  if (writing === 0) show(state);
});

async function put(state: CashierViewState): Promise<CashierViewState> {
  show(state);
  writing += 1;
  try {
    await store.save(state);
  } finally {
    writing -= 1;
  }
  return state;
}

/** The switch holds for as long as the app runs, also on a device that can store nothing more. */
function switchTo(state: CashierViewState): CashierViewState {
  put(state).catch(() => undefined);
  return state;
}

export const cashierViewModeService = {
  async load(): Promise<CashierViewState> {
    if (shown) return shown;
    const stored = await store.load().catch(() => undefined);
    if (stored && !shown) {
      show(stored);
      if (foundOldVersion) store.save(stored).catch(() => undefined);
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
    const enteredAt = new Date().toISOString();
    return switchTo({ active: true, enteredAt, enteredIn, policyVersion: POLICY_VERSION, policy });
  },

  async exit(): Promise<CashierViewState> {
    const { policy } = await cashierViewModeService.load();
    return switchTo({ active: false, policyVersion: POLICY_VERSION, policy });
  },

  async updatePolicy(changes: Partial<CashierViewPolicy>): Promise<CashierViewState> {
    const current = await cashierViewModeService.load();
    return put({ ...current, policy: normalizePolicy({ ...current.policy, ...changes }) });
  },

  async resetPolicy(): Promise<CashierViewState> {
    const current = await cashierViewModeService.load();
    return put({ ...current, policy: DEFAULT_CASHIER_VIEW_POLICY });
  },

  subscribe(listener: Listener): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
