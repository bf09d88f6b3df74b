import { keyValueStore } from '@/platform/keyValueStore';
import {
  type CashierViewActions,
  type CashierViewPolicy,
  DEFAULT_CASHIER_VIEW_POLICY,
  deriveActionsFromPolicy,
  derivePermissionsFromPolicy,
} from './cashierViewPolicy';

const STATE_KEY = 'korvel.cashierViewMode.v1';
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

export interface CashierViewState {
  active: boolean;
  enteredAt?: string;
  policyVersion: number;
  policy: CashierViewPolicy;
}

const ownerView: CashierViewState = {
  active: false,
  policyVersion: POLICY_VERSION,
  policy: { ...DEFAULT_CASHIER_VIEW_POLICY },
};

type Stored = Readonly<Record<string, unknown>>;

function asRecord(value: unknown): Stored {
  return typeof value === 'object' && value !== null ? (value as Stored) : {};
}

function normalizePolicy(flags: Stored): CashierViewPolicy {
  const policy = { ...DEFAULT_CASHIER_VIEW_POLICY };
  for (const key of Object.keys(policy) as Array<keyof CashierViewPolicy>) {
    const flag = flags[key];
    if (typeof flag === 'boolean') policy[key] = flag;
  }
  return policy;
}

function normalizeState(value: unknown): CashierViewState {
  const stored = asRecord(value);
  const policy = normalizePolicy(asRecord(stored.policy));
  const version = typeof stored.policyVersion === 'number' ? stored.policyVersion : 0;
  if (version < POLICY_VERSION) for (const key of RESET_BY_VERSION_4) policy[key] = false;
  return {
    active: stored.active === true,
    ...(typeof stored.enteredAt === 'string' && { enteredAt: stored.enteredAt }),
    policyVersion: POLICY_VERSION,
    policy,
  };
}

type Listener = (state: CashierViewState) => void;

let memory: CashierViewState | undefined;
let loading: Promise<CashierViewState> | undefined;
let lastWrite: Promise<void> = Promise.resolve();
const listeners = new Set<Listener>();

/** Memory and listeners change at once; the promise is that of the write. */
function put(state: CashierViewState): Promise<void> {
  memory = state;
  for (const listener of [...listeners]) listener(state);
  const text = JSON.stringify(state);
  const write = lastWrite.catch(() => undefined).then(() => keyValueStore.setItem(STATE_KEY, text));
  lastWrite = write;
  write.catch(() => undefined);
  return write;
}

async function readStored(): Promise<CashierViewState> {
  try {
    const text = await keyValueStore.getItem(STATE_KEY);
    // A switch made while the store was being read is newer than what it held.
    if (memory) return memory;
    if (text !== null) void put(normalizeState(JSON.parse(text)));
  } catch {
    // Unreadable: the device opens in the owner's view.
  }
  memory ??= ownerView;
  return memory;
}

export const cashierViewModeService = {
  async load(): Promise<CashierViewState> {
    if (memory) return memory;
    loading ??= readStored().finally(() => {
      loading = undefined;
    });
    return loading;
  },

  getStateSync(): CashierViewState {
    return memory ?? ownerView;
  },

  isActiveSync(): boolean {
    return cashierViewModeService.getStateSync().active;
  },

  getPolicySync(): CashierViewPolicy {
    return cashierViewModeService.getStateSync().policy;
  },

  getActionsSync(): CashierViewActions {
    return deriveActionsFromPolicy(cashierViewModeService.getPolicySync());
  },

  /** The rights that Cashier View leaves to an owner; undefined in the owner's own view. */
  getActivePermissionSetSync(): readonly string[] | undefined {
    const { active, policy } = cashierViewModeService.getStateSync();
    return active ? derivePermissionsFromPolicy(policy) : undefined;
  },

  async enter(): Promise<CashierViewState> {
    const { policy } = await cashierViewModeService.load();
    const state = {
      active: true,
      enteredAt: new Date().toISOString(),
      policyVersion: POLICY_VERSION,
      policy,
    };
    put(state).catch(() => undefined);
    return state;
  },

  async exit(): Promise<CashierViewState> {
    const { policy } = await cashierViewModeService.load();
    const state = { active: false, policyVersion: POLICY_VERSION, policy };
    put(state).catch(() => undefined);
    return state;
  },

  async updatePolicy(changes: Partial<CashierViewPolicy>): Promise<CashierViewState> {
    const current = await cashierViewModeService.load();
    const flags = { ...current.policy, ...changes };
    const state = { ...current, policyVersion: POLICY_VERSION, policy: normalizePolicy(flags) };
    await put(state);
    return state;
  },

  async resetPolicy(): Promise<CashierViewState> {
    return cashierViewModeService.updatePolicy(DEFAULT_CASHIER_VIEW_POLICY);
  },

  subscribe(listener: Listener): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
