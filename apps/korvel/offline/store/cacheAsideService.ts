import { openBroadcastChannel } from '@/platform/storage/broadcast';

/** The names under which writers of the app announce changes; a service may add its own. */
export type DataDomain =
  | 'transactions'
  | 'sales_summary'
  | 'cashbox'
  | 'inventory'
  | 'products'
  | 'customers'
  | 'payroll'
  | 'operations'
  | 'reports'
  | 'timeline'
  | 'notifications'
  | 'online_store';

export interface CacheAsideChange {
  domains: string[];
  version: number;
  changedAt: string;
}

type Listener = (change: CacheAsideChange) => void;

/** One sale announces itself several times within milliseconds; every screen reloads once for all of them. */
const WINDOW_MS = 32;

const subscriptions = new Set<{ domains: ReadonlySet<string>; listener: Listener }>();
const pending = new Set<string>();
let timer: ReturnType<typeof setTimeout> | undefined;
let due = 0;
let version = 0;
const toldAt = new Map<string, number>();

function deliver(change: CacheAsideChange) {
  for (const { domains, listener } of [...subscriptions]) {
    if (!change.domains.some((domain) => domains.has(domain))) continue;
    try {
      listener(change);
    } catch (error) {
      console.error('A listener to changed data failed.', error);
    }
  }
}

function openChannel() {
  try {
    return openBroadcastChannel<CacheAsideChange>('business-module-cache-aside-v1');
  } catch {
    return null;
  }
}

const otherTabs = openChannel();

otherTabs?.onMessage((change) => {
  if (!Array.isArray(change?.domains) || change.domains.length === 0) return;
  version = Math.max(version, Number(change.version) || 0);
  deliver(change);
});

function emit() {
  timer = undefined;
  version += 1;
  const change = { domains: [...pending], version, changedAt: new Date().toISOString() };
  for (const domain of pending) toldAt.set(domain, Date.now());
  pending.clear();
  deliver(change);
  try {
    otherTabs?.post(change);
  } catch {
    // This tab's screens have heard it; another tab reads anew when it is shown.
  }
}

/**
 * Tells that data has changed, never what it is now: whoever follows a domain reads its stores again.
 * `restMs` is the shortest time between two such calls, for data that changes without a pause.
 */
export const cacheAsideService = {
  publish(domains: readonly (DataDomain | (string & {}))[], restMs = 0): void {
    for (const domain of domains) pending.add(domain);
    const now = Date.now();
    // A clock that was set back keeps nobody waiting.
    const last = Math.min(now, ...domains.map((domain) => toldAt.get(domain) ?? 0));
    const at = Math.max(now + WINDOW_MS, last + restMs);
    if (timer !== undefined && at >= due) return;
    clearTimeout(timer);
    due = at;
    timer = setTimeout(emit, at - now);
  },

  subscribe(domains: readonly (DataDomain | (string & {}))[], listener: Listener): () => void {
    const subscription = { domains: new Set<string>(domains), listener };
    subscriptions.add(subscription);
    return () => {
      subscriptions.delete(subscription);
    };
  },

  currentVersion: (): number => version,
};
