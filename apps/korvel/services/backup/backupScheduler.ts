import { COPYING, removeSpareFiles } from '@/apps/korvel/offline/store/businessFile';
import { isDeviceOnline, onConnectivityChange } from '@/apps/korvel/services/cloud/connectivity';
import { isGDriveConnected } from '@/apps/korvel/services/printing/google/googleAccount';
import { ownKeyOf } from '@/apps/korvel/services/session/ownStores';
import { performanceWorkScheduler } from '@/apps/korvel/services/shell/performanceWorkScheduler';
import { appState } from '@/platform/app/appState';
import { runAfterInteractions } from '@/platform/app/background';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import type { BackupResult } from './createBackup';

const LAST_RUN = 'korvel.backup.lastAutoAt.v1';
const LAST_FULL = 'korvel.backup.lastFullAt.v3';

const MINUTE = 60_000;
const FIRST_AFTER = 15 * MINUTE;
const EVERY = 30 * MINUTE;
const DAY = 24 * 60 * MINUTE;
const WEEK = 7 * DAY;

export type AutoBackupTickResult =
  | { ran: false; reason: 'already_running' | 'not_connected' | 'offline' | 'not_due' }
  | { ran: true; result: BackupResult };

/** A time that cannot be read, or that lies ahead because the clock was wrong, keeps no backup away. */
async function isOlder(key: string, than: number): Promise<boolean> {
  const age = Date.now() - Date.parse((await keyValueStore.getItem(await ownKeyOf(key, 'business'))) ?? '');
  return !(age >= 0 && age < than);
}

let isRunning = false;

async function tick(force = false): Promise<AutoBackupTickResult> {
  if (isRunning) return { ran: false, reason: 'already_running' };
  isRunning = true;
  try {
    if (!(await isGDriveConnected())) return { ran: false, reason: 'not_connected' };
    if (!(await isDeviceOnline())) return { ran: false, reason: 'offline' };
    if (!force && !(await isOlder(LAST_RUN, DAY))) return { ran: false, reason: 'not_due' };
    const isFull = await isOlder(LAST_FULL, WEEK);
    const result = await performanceWorkScheduler.runSerialized('automatic-backup', async () => {
      // Most starts of the app need none of it.
      const { makeBackup } = await import('./createBackup');
      return makeBackup({ kind: isFull ? 'full' : 'incremental' });
    });
    const now = new Date().toISOString();
    const isSent = result.status === 'drive_synced';
    await keyValueStore.setItem(await ownKeyOf(LAST_RUN, 'business'), now);
    if (isFull && isSent) await keyValueStore.setItem(await ownKeyOf(LAST_FULL, 'business'), now);
    return { ran: true, result };
  } finally {
    isRunning = false;
  }
}

/** A shop hears nothing of it: what fails is due again at the next look. */
const tickQuietly = () => void tick().catch(() => undefined);

/** Large pictures of a backup from the drive, where the app was closed before all of them had come. */
const goOnWithPictures = () =>
  runAfterInteractions(() => {
    void import('./restoredPictures').then(({ goOnFromDrive }) => goOnFromDrive()).catch(() => undefined);
  });

const tickWhenIdle = () =>
  runAfterInteractions(() => {
    if (appState.current() === 'active') tickQuietly();
  });

/** The file from before a restore, and what one has left that was cut short: no other tab may be in the middle of one. */
const removeLeftovers = () => void keyValueStore.withLock(COPYING, removeSpareFiles).catch(() => undefined);

let first: ReturnType<typeof setTimeout> | undefined;
let repeating: ReturnType<typeof setInterval> | undefined;
let stopListening: (() => void) | undefined;

function soon(work: () => void) {
  first ??= setTimeout(() => {
    first = undefined;
    work();
  }, FIRST_AFTER);
}

export function stopBackupScheduler(): void {
  clearTimeout(first);
  clearInterval(repeating);
  stopListening?.();
  first = repeating = stopListening = undefined;
}

/** About once a day, to the owner's drive, while nobody is busy. Started twice, it runs once. */
export function startBackupScheduler(): () => void {
  if (repeating === undefined) {
    removeLeftovers();
    goOnWithPictures();
    soon(tickWhenIdle);
    repeating = setInterval(() => {
      tickWhenIdle();
      goOnWithPictures();
    }, EVERY);
    stopListening = onConnectivityChange((online) => {
      if (!online) return;
      soon(tickQuietly);
      goOnWithPictures();
    });
  }
  return stopBackupScheduler;
}

export const runBackupNow = (): Promise<AutoBackupTickResult> => tick(true);
