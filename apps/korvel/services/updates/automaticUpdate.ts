import { scheduleNonUrgentWork } from '@/apps/korvel/services/shell/scheduleNonUrgentWork';
import { appState } from '@/platform/app/appState';
import {
  dismiss,
  permission,
  post,
  presentInForeground,
  requestPermission,
  setBadge,
} from '@/platform/device/notifications';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { installApkUpdateInApp, resetInAppApkUpdateProgress } from './apkInstall';
import type { ApkUpdateManifest } from './apkManifest';
import { checkForApkUpdate, getApkUpdateLastCheck } from './apkUpdateService';

const NOTIFIED_BUILD = 'korvel.apkUpdate.notifiedBuild.v1';
const NOTIFICATION_ID = 'korvel.apkUpdate.systemNotificationId.v1';
const ASKED_FOR_NOTICES = 'korvel.notices.asked.v1';
const INSTALL_ATTEMPT = 'korvel.apkUpdate.autoInstallAttempt.v1';

const firstCheckAfterMs = 12_000;
const sameBuildAgainAfterMs = 6 * 60 * 60 * 1000;

presentInForeground({ banner: true, list: true, sound: false, badge: true });

const ignore = () => undefined;

/** Since Android 13 a phone shows only what somebody has agreed to: they are asked with the first notice, and once. */
async function mayPost(): Promise<boolean> {
  if ((await permission().catch(ignore)) === 'granted') return true;
  if (await keyValueStore.getItem(ASKED_FOR_NOTICES).catch(ignore)) return false;
  await keyValueStore.setItem(ASKED_FOR_NOTICES, 'yes').catch(ignore);
  return (await requestPermission().catch(ignore)) === 'granted';
}

async function postNotice({ latestVersion, latestBuildNumber: build }: ApkUpdateManifest, installs: boolean) {
  if ((await keyValueStore.getItem(NOTIFIED_BUILD).catch(ignore)) === String(build)) return;
  // Also without permission: an old notice that comes later would only puzzle. And before Android's question: whoever answers it
  // comes back to the app, which looks for updates again.
  await keyValueStore.setItem(NOTIFIED_BUILD, String(build)).catch(ignore);
  if (!(await mayPost())) return;
  const id = await post({
    title: `Morvane v${latestVersion} is ready`,
    body: installs
      ? 'Korvel is downloading and preparing this update automatically.'
      : 'Tap here to install it when the shop is quiet.',
    data: { route: '/korvel/settings?tab=Updates', build },
  }).catch(ignore);
  if (id) await keyValueStore.setItem(NOTIFICATION_ID, id).catch(ignore);
}

async function clearIndicators() {
  const id = await keyValueStore.getItem(NOTIFICATION_ID).catch(ignore);
  if (id) await dismiss(id).catch(ignore);
  await setBadge(0).catch(ignore);
  await keyValueStore.write({ remove: [NOTIFIED_BUILD, NOTIFICATION_ID, INSTALL_ATTEMPT] }).catch(ignore);
}

/**
 * Whether this build was tried lately: somebody who has just declined Android's question is not asked again
 * at once.
 */
async function wasTriedLately(build: number): Promise<boolean> {
  try {
    const attempt = JSON.parse((await keyValueStore.getItem(INSTALL_ATTEMPT)) ?? '{}');
    // A try that lies ahead was made while the clock ran ahead: it keeps none away.
    const age = Date.now() - attempt.startedAt;
    return attempt.build === build && age >= 0 && age < sameBuildAgainAfterMs;
  } catch {
    return false;
  }
}

let isInstalling = false;

async function installByItself(manifest: ApkUpdateManifest) {
  const build = manifest.latestBuildNumber;
  isInstalling = true;
  try {
    if (await wasTriedLately(build)) return;
    const attempt = JSON.stringify({ build, startedAt: Date.now() });
    await keyValueStore.setItem(INSTALL_ATTEMPT, attempt).catch(ignore);
    resetInAppApkUpdateProgress();
    const isHandedOver = await installApkUpdateInApp(manifest);
    if (!isHandedOver) await keyValueStore.removeItem(INSTALL_ATTEMPT).catch(ignore);
  } finally {
    isInstalling = false;
  }
}

/**
 * Looks for updates now and then, tells of each once, and installs it unless that is left to the user. Answers how to
 * stop.
 */
export function startAutomaticUpdates({ installs }: { installs: boolean }): () => void {
  let isActive = true;

  async function check() {
    const { status, manifest } = await checkForApkUpdate();
    if (!isActive) return;
    if (status === 'up_to_date') await clearIndicators();
    if (status !== 'update_available' || !manifest || isInstalling) return;
    await postNotice(manifest, installs);
    if (installs && isActive && !isInstalling) await installByItself(manifest);
  }

  getApkUpdateLastCheck().then((last) => {
    if (isActive && last?.status === 'up_to_date') void clearIndicators();
  });
  const cancelFirstCheck = scheduleNonUrgentWork(() => void check(), firstCheckAfterMs);
  const stopListening = appState.subscribe((state) => {
    if (state === 'active') void check();
  });
  return () => {
    isActive = false;
    cancelFirstCheck();
    stopListening();
  };
}
