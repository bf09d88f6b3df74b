import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { mortalDisk } from './mortalDisk';
import type { NetworkLine } from './networkLine';

type Profile = typeof import('@/apps/korvel/services/workspace/businessProfile');
type Cloud = typeof import('@/platform/cloud/supabase');
type Cursors = typeof import('@/apps/korvel/offline/sync/syncCursors');

export interface Device<Own = undefined> {
  /** The modules that the test has loaded on this very device. */
  own: Own;
  cloud: NonNullable<Cloud['supabase']>;
  settings: Pick<Profile, 'saveBusinessProfile' | 'getBusinessProfile'>;
  /** Lets whoever is signed in to the cloud work here, with the rights that the owner has set. */
  enter(): Promise<void>;
  startSync(session: KorvelSession, verticalId: string): void;
  stopSync(): void;
  syncState(): ReturnType<
    typeof import('@/apps/korvel/services/sync/operationalSyncCoordinator')['operationalSyncCoordinator']['getState']
  >;
  setOnline(online: boolean): void;
  /** Whether anything waits for the cloud's answer. */
  hasUnsent(): Promise<boolean>;
  whileNobodyPulls: Cursors['whileNobodyPulls'];
  /** The values that survive the end of the app; its files are on the disk. */
  stored(): Record<string, string>;
  disk: typeof import('@/platform/storage/sqlite');
  /** The device's battery is empty, whatever was under way. */
  die(): void;
}

const startTimer = globalThis.setTimeout;

/** A device whose line is cut goes on waiting for answers; the test's process must not wait with it. */
function startLooseTimer(...input: Parameters<typeof startTimer>) {
  const timer = startTimer(...input);
  if ((input[1] ?? 0) >= 1000) timer.unref();
  return timer;
}

/** The app on a device of its own: nothing is shared with the others but the cloud. */
export function openDevice<Own = undefined>(
  line: NetworkLine,
  anonKey: string,
  stored: Record<string, string> = {},
  { disk: known, loadOwn }: { disk?: Device['disk']; loadOwn?: () => Own } = {},
): Device<Own> {
  let device: Device<Own> | undefined;
  globalThis.setTimeout = Object.assign(startLooseTimer, startTimer);
  const loadsLater: Array<() => void> = [];
  jest.isolateModules(() => {
    Object.assign(globalThis, {
      korvelLoadsLater: loadsLater,
      __KORVEL_SETTINGS__: { supabaseUrl: `http://127.0.0.1:${line.port}`, supabaseKey: anonKey },
    });
    // Else it would have the disk of the one that was opened before.
    jest.dontMock('@/platform/storage/sqlite');
    const disk: Device['disk'] = known ?? require('@/platform/storage/sqlite');
    const mortal = mortalDisk(disk);
    jest.doMock('@/platform/storage/sqlite', () => mortal.disk);
    const { testSecureStore }: typeof import('@/platform/testing/secureStore') =
      require('@/platform/storage/secureStore');
    const { testKeyValueStore }: typeof import('@/platform/testing/keyValueStore') =
      require('@/platform/storage/keyValueStore');
    const { testNetwork }: typeof import('@/platform/testing/network') = require('@/platform/cloud/network');
    // The sign-in is then kept with the other values, and survives with them.
    testSecureStore.setAvailable(false);
    testKeyValueStore.writeFromAnotherTab({ set: Object.entries(stored) });
    const { supabase }: Cloud = require('@/platform/cloud/supabase');
    const own = loadOwn?.() as Own;
    const settings: Profile = require('@/apps/korvel/services/workspace/businessProfile');
    const sync: typeof import('@/apps/korvel/services/sync/syncStart') = require('@/apps/korvel/services/sync/syncStart');
    const {
      operationalSyncCoordinator,
    }: typeof import('@/apps/korvel/services/sync/operationalSyncCoordinator') =
      require('@/apps/korvel/services/sync/operationalSyncCoordinator');
    const { enterMembership }: typeof import('@/apps/korvel/services/session/accounts/membership') =
      require('@/apps/korvel/services/session/accounts/membership');
    const {
      roleManagementService,
    }: typeof import('@/apps/korvel/services/session/rights/roleManagementService') =
      require('@/apps/korvel/services/session/rights/roleManagementService');
    const { whileNobodyPulls }: Cursors = require('@/apps/korvel/offline/sync/syncCursors');
    const { allWaitingGroups }: typeof import('@/apps/korvel/offline/store/waitingRows') =
      require('@/apps/korvel/offline/store/waitingRows');
    // One may bring others.
    for (const load of loadsLater) load();
    Object.assign(globalThis, { korvelLoadsLater: undefined });
    if (!supabase) throw new Error('The device has no cloud.');
    let left: Record<string, string> | undefined;
    device = {
      own,
      disk,
      cloud: supabase,
      settings,
      async enter() {
        const { user } = (await supabase.auth.getSession()).data.session ?? {};
        const session = user && (await enterMembership({ userId: user.id, email: user.email ?? '' }));
        if (session) await roleManagementService.refresh(session);
      },
      startSync: (session, verticalId) =>
        sync.startSync(session, { businessId: session.businessId, branchId: session.branchId, verticalId }),
      stopSync: sync.stopSync,
      syncState: operationalSyncCoordinator.getState,
      setOnline(online) {
        if (online) line.restore();
        else line.cut();
        testNetwork.set({ isConnected: online, isInternetReachable: online });
      },
      hasUnsent: async () => (await allWaitingGroups()).length > 0,
      whileNobodyPulls,
      stored: () => left ?? testKeyValueStore.contents(),
      die() {
        left = testKeyValueStore.contents();
        mortal.die();
        sync.stopSync();
        line.cut();
      },
    };
  });
  if (!device) throw new Error('The device did not open.');
  return device;
}
