import { networkState } from '@/platform/cloud/network';

type NetworkFacts = Awaited<ReturnType<typeof networkState.read>>;

let known: boolean | null = null;
let query: Promise<boolean> | null = null;
let subscribed = false;
const listeners = new Set<(online: boolean) => void>();

/** A fact that the platform has not determined yet counts in favour of online. */
const isOnline = (facts: NetworkFacts) => facts.isConnected !== false && facts.isInternetReachable !== false;

function notify(listener: (online: boolean) => void, online: boolean) {
  try {
    listener(online);
  } catch {
    // One listener's failure is its own.
  }
}

function learn(online: boolean) {
  if (online === known) return;
  known = online;
  for (const listener of [...listeners]) notify(listener, online);
}

function listenToPlatform() {
  if (subscribed) return;
  subscribed = true;
  try {
    networkState.subscribe((facts) => learn(isOnline(facts)));
  } catch {
    subscribed = false;
  }
}

/** Answers what is known without asking: null until the platform has told. */
export function peekDeviceOnline(): boolean | null {
  listenToPlatform();
  return known;
}

export function isDeviceOnline({ force = false }: { force?: boolean } = {}): Promise<boolean> {
  listenToPlatform();
  if (known !== null && !force) return Promise.resolve(known);
  query ??= networkState
    .read()
    .then((facts) => {
      const online = isOnline(facts);
      learn(online);
      return online;
    })
    .catch(() => known ?? true)
    .finally(() => {
      query = null;
    });
  return query;
}

/** Calls the listener with a known state at once, then on every change. */
export function onConnectivityChange(listener: (online: boolean) => void): () => void {
  listenToPlatform();
  listeners.add(listener);
  if (known === null) void isDeviceOnline();
  else notify(listener, known);
  return () => {
    listeners.delete(listener);
  };
}
