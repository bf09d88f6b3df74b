import { closeNews, openNews, openStore, relayedKinds } from '@/apps/korvel/offline/relay/openNews';
import { sendUntaken, settleUntaken } from '@/apps/korvel/offline/relay/takeNews';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { epochsOf } from '@/apps/korvel/offline/sync/branchEpochs';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { onConnectivityChange } from '@/apps/korvel/services/cloud/connectivity';
import { appState } from '@/platform/app/appState';
import { lan } from '@/platform/device/lan';
import { openBroadcastChannel } from '@/platform/storage/broadcast';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { createSecretRecords } from '@/platform/storage/secretRecords';
import { sha256Hex } from '@/platform/values/crypto';
import { fillText } from '@/platform/values/filledText';
import { createTaskQueue } from '@/platform/values/taskQueue';
import { withinTime } from '@/platform/values/withinTime';
import { followReset } from './relay/relayHooks';
import { createRelayNode, type RelayNode, type RelayTime } from './relay/relayNode';
import { fetchRelayKeys, type RelayKeys } from './relayKeys';

export interface LanRelayScope extends BranchScope {
  deviceLabel: string;
}

export interface LanRelayState {
  mode: 'inactive' | 'joining' | 'connected' | 'hosting' | 'error';
  /** The message for the person who asked. */
  detail: string;
  /** How many other devices are in touch: one with two lines counts once. */
  peers: number;
  networkId?: string;
  updatedAt: string;
}

type Role = 'host' | 'client';

const TEXTS = {
  unused: 'Local relay is not enabled on this device.',
  unpaired: 'Pair this device again after the LAN upgrade to give it a private local relay credential.',
  looking: 'Looking for the main POS on this Wi‑Fi…',
  lost: 'Main POS LAN relay disconnected; retrying discovery…',
  hosting:
    'LAN fallback active on this Wi‑Fi. Cloud sync will reconcile automatically when internet returns.',
  connected: 'LAN fallback active on this Wi‑Fi. Cloud sync is standing by.',
  stopped: 'Local relay stopped.',
  noSearch: 'LAN discovery error: {error}',
  failed: 'LAN relay error: {error}',
} as const;

/**
 * The keys as the cloud told them last: a device speaks with the others also when it was started without a
 * line.
 */
const stored = createSecretRecords<RelayKeys>('korvel.relay.keys.v1');

/** The owner removes a lost tablet: everybody who has a line hears of it by then. */
const ASK_EVERY_MS = 45_000;
/** Most of what others have told of comes back from the cloud by then. */
const LEFT_TO_OTHERS_MS = 60_000;
const ANSWER_MS = 5000;
/** The pause before a device asks again that has yet to get its first key. */
const AGAIN_MS = 10_000;

const clock: RelayTime = {
  now: () => Date.now(),
  later(ms, run) {
    const timer = setTimeout(run, Math.max(0, ms));
    return () => clearTimeout(timer);
  },
};

let state: LanRelayState = {
  mode: 'inactive',
  detail: TEXTS.unused,
  peers: 0,
  updatedAt: new Date().toISOString(),
};
const listeners = new Set<(state: LanRelayState) => void>();

// With several tabs open, one speaks, and the others show what it hears.
const otherTabs = openBroadcastChannel<LanRelayState | 'tell'>('korvel.relay.state');

function show(next: LanRelayState) {
  state = next;
  for (const listener of [...listeners]) listener(state);
}

function change(changes: Partial<LanRelayState>) {
  show({ ...state, ...changes, updatedAt: new Date().toISOString() });
  otherTabs?.post(state);
}

interface Running {
  scope: LanRelayScope;
  role: Role;
  node?: RelayNode;
  /** Speaks, or will do so when the tab that does is closed. */
  isWaiting: boolean;
  /** Lets another tab speak. */
  release(): void;
  isOver: boolean;
}

let current: Running | undefined;
const inTurn = createTaskQueue();
let reachableSince: number | undefined;
let timer: (() => void) | undefined;

otherTabs?.onMessage((told) => {
  if (told === 'tell') {
    if (current?.node) otherTabs.post(state);
  } else if (!current?.node) show(told);
});

const isSameBranch = (one: BranchScope | undefined, other: BranchScope) =>
  one?.businessId === other.businessId && one.branchId === other.branchId;

/**
 * Asks the cloud for the keys. On a slow line each answer may come after its time: a device that waits for
 * its keys then begins with them.
 */
function askCloud(branch: BranchScope): Promise<RelayKeys | null | undefined> {
  let isLate = false;
  const answer = fetchRelayKeys(branch).then(async (keys) => {
    await stored.change(({ [branch.branchId]: _, ...others }) =>
      keys ? { ...others, [branch.branchId]: keys } : others,
    );
    if (isLate && keys && !current?.node) void refreshQuietly();
    return keys;
  });
  return withinTime(answer, ANSWER_MS, 'The cloud does not answer.').catch((error) => {
    isLate = true;
    throw error;
  });
}

const keysOf = async (branch: BranchScope): Promise<RelayKeys | null | undefined> =>
  (await stored.read())[branch.branchId] ?? askCloud(branch).catch(() => undefined);

const networkOf = async ({ businessId, branchId }: BranchScope) =>
  (await sha256Hex(`korvel-lan:v1:${businessId}:${branchId}`)).slice(0, 20);

function tellPeers({ role }: Running, peers: number) {
  if (role === 'host') change({ mode: 'hosting', detail: TEXTS.hosting, peers });
  else if (peers > 0) change({ mode: 'connected', detail: TEXTS.connected, peers });
  else change({ mode: 'joining', detail: TEXTS.lost, peers });
}

async function startNode(running: Running, keys: RelayKeys): Promise<void> {
  const { businessId, branchId } = running.scope;
  const branch = { businessId, branchId };
  const epoch = async () => (await epochsOf(businessId, [branchId]))[branchId] ?? 0;
  const network = await networkOf(branch);
  const isHost = running.role === 'host';
  const store = await openNews(branch);
  if (running.isOver) return;
  const node = createRelayNode({
    isHost,
    branch,
    keys,
    network,
    epoch,
    time: clock,
    random: Math.random,
    store,
    purge: async (resetEpoch) => void (await followReset({ ...branch, epoch: resetEpoch })),
    onWord: (word) =>
      stored.change((all) => {
        const own = all[branchId];
        return own ? { ...all, [branchId]: { ...own, word } } : all;
      }),
    onRemoved: () => void inTurn(() => leave(branch)),
    onPeers: (peers) => running.isOver || tellPeers(running, peers),
    onSearchError: (error) => change({ mode: 'error', detail: fillText(TEXTS.noSearch, { error }) }),
  });
  running.node = node;
  change({
    mode: isHost ? 'hosting' : 'joining',
    detail: isHost ? TEXTS.hosting : TEXTS.looking,
    networkId: network,
    peers: 0,
  });
  try {
    await node.start();
  } catch (error) {
    running.node = undefined;
    const said = error instanceof Error ? error.message : String(error);
    change({ mode: 'error', detail: fillText(TEXTS.failed, { error: said }) });
    throw error;
  }
}

/** The first tab that asks speaks for all of them, until it is closed. */
function start(running: Running, keys: RelayKeys): Promise<void> {
  running.isWaiting = true;
  return new Promise((resolve, reject) => {
    let isSpeaking = false;
    const speak = async () => {
      isSpeaking = true;
      if (running.isOver) return resolve();
      const over = new Promise<void>((release) => {
        running.release = release;
      });
      try {
        await startNode(running, keys);
        resolve();
      } catch (error) {
        running.isWaiting = false;
        reject(error);
        return;
      }
      await over;
    };
    void keyValueStore.withLock('korvel.relay', speak).catch(reject);
    void keyValueStore.isLocked('korvel.relay').then((isTaken) => {
      if (!isTaken || isSpeaking) return;
      otherTabs?.post('tell');
      // The lock may be held by this very tab, which has just got its turn.
      setTimeout(() => isSpeaking || resolve(), 500);
    });
  });
}

function end() {
  if (!current) return;
  current.isOver = true;
  current.node?.stop();
  current.release();
  current = undefined;
}

/** The owner has removed this device. */
async function leave(branch: BranchScope): Promise<void> {
  if (isSameBranch(current?.scope, branch)) end();
  await stored.change(({ [branch.branchId]: _, ...others }) => others);
  await closeNews(branch);
  change({ mode: 'inactive', detail: TEXTS.stopped, peers: 0, networkId: undefined });
}

async function handIn(branch: BranchScope, { seat, lost }: RelayKeys): Promise<void> {
  await settleUntaken(branch);
  const mayHandIn = seat !== 'customer_queue_display' && seat !== 'rider';
  if (mayHandIn && reachableSince !== undefined && Date.now() - reachableSince >= LEFT_TO_OTHERS_MS)
    await sendUntaken(branch, lost);
}

/** Who belongs here, as the cloud has it now; and, once the line has been back for a while, what nobody else has sent. */
async function refresh(): Promise<void> {
  const running = current;
  if (!running || (running.isWaiting && !running.node)) return;
  // The keys may have come in an answer that was late.
  const late = running.node ? undefined : (await stored.read())[running.scope.branchId];
  if (running !== current) return;
  if (late) return start(running, late);
  const keys = await askCloud(running.scope);
  if (running !== current) return;
  reachableSince ??= Date.now();
  // The shop was left on this device, or the cloud has forgotten it.
  if (!keys) return running.node ? leave(running.scope) : undefined;
  if (!running.node) return start(running, keys);
  // Connected anew: whoever copied the device before is out. Or the business was restored from a backup.
  if (running.node.id !== keys.id || running.node.store !== (await openStore(running.scope))) {
    const { scope, role } = running;
    end();
    await begin(scope, role, keys);
    return;
  }
  await running.node.learn(keys);
  await handIn(running.scope, keys);
}

const refreshQuietly = () =>
  inTurn(refresh).catch(() => {
    reachableSince = undefined;
  });

function keepUpToDate() {
  timer?.();
  timer = clock.later(current?.isWaiting || current?.node ? ASK_EVERY_MS : AGAIN_MS, () => {
    void refreshQuietly().then(() => current && keepUpToDate());
  });
}

let isListening = false;

function listenToDevice() {
  if (isListening) return;
  isListening = true;
  const domains = relayedKinds().flatMap(({ options }) => options.domains);
  cacheAsideService.subscribe([...new Set(domains)], () => current?.node?.wake());
  appState.subscribe((phase) => {
    if (phase === 'active') current?.node?.look();
  });
  onConnectivityChange((isOnline) => {
    if (isOnline) void refreshQuietly();
    else reachableSince = undefined;
  });
}

async function begin(scope: LanRelayScope, role: Role, keys: RelayKeys | null | undefined): Promise<void> {
  const running: Running = { scope, role, isWaiting: false, release: () => undefined, isOver: false };
  current = running;
  if (keys) await start(running, keys);
  else change({ mode: 'inactive', detail: TEXTS.unpaired, peers: 0 });
}

async function enable(scope: LanRelayScope, role: Role): Promise<LanRelayState> {
  if (!lan.isAvailable() || !isCloudWorkspaceScope(scope.businessId, scope.branchId)) return state;
  if (isSameBranch(current?.scope, scope) && current?.isWaiting) return state;
  end();
  listenToDevice();
  keepUpToDate();
  const known = (await stored.read())[scope.branchId] !== undefined;
  await begin(scope, role, await keysOf(scope));
  // The stored keys may be from before somebody was removed.
  if (known) void refreshQuietly();
  return state;
}

/**
 * The devices of a branch that share a Wi-Fi tell each other of sales, orders, stock and prices at once, with or without the
 * internet. What is told are the stored records: whoever was away hears of them later.
 */
export const lanRelayService = {
  getState: (): LanRelayState => state,

  /** Told after each change. */
  subscribe(listener: (state: LanRelayState) => void): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },

  /** A counter is there for the others too; any device calls those that it finds. Called again it changes nothing. */
  enable: (scope: LanRelayScope, role: Role): Promise<LanRelayState> => inTurn(() => enable(scope, role)),

  /** The same on a device that has spoken with the others before. Any other stays as it is. */
  async enableAgain(scope: LanRelayScope, role: Role): Promise<LanRelayState> {
    const isKnown = (await stored.read())[scope.branchId] !== undefined;
    return isKnown ? lanRelayService.enable(scope, role) : state;
  },

  /**
   * Tells others what they should hear now. It is stored by then; true when somebody was there to hear it.
   */
  async broadcastProjection({
    businessId,
    branchId,
    projection = {},
  }: BranchScope & { projection?: { resetEpoch?: number } }): Promise<boolean> {
    const node = isSameBranch(current?.scope, { businessId, branchId }) ? current?.node : undefined;
    if (!node) return false;
    const isHeard = node.peers() > 0;
    // Nobody believes a reset without the cloud's word.
    if (projection.resetEpoch !== undefined) await refreshQuietly();
    node.wake();
    return isHeard;
  },

  /**
   * Sends what this device has heard from others, also where nobody has the till open: news of a till that is
   * lost since may be nowhere else.
   */
  handInHeard: (branch: BranchScope): Promise<void> =>
    inTurn(async () => {
      if (current?.isWaiting || current?.node) return;
      listenToDevice();
      const keys = await askCloud(branch).catch(() => undefined);
      if (!keys) return;
      reachableSince ??= Date.now();
      await handIn(branch, keys);
    }),

  stop(): void {
    end();
    timer?.();
    change({ mode: 'inactive', detail: TEXTS.stopped, peers: 0, networkId: undefined });
  },
};
