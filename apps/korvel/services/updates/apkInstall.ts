/*
 * Downloads an update package, checks it against its manifest and hands it to Android's installer,
 * publishing a phase at each step. The exported install function runs the steps strictly in that
 * order, so nothing reaches the installer before it has been verified. A step that throws ends the
 * run, and its message is published with the phase 'error'. Progress is one value shared by the
 * whole module; listeners get no argument and read it back through the getter.
 */
import { startAndroidActivity } from '@/platform/app/androidActivity';
import { nativeModules } from '@/platform/device/nativeModules';
import * as files from '@/platform/storage/files';
import { type ApkUpdateManifest, isTrustedPackageAddress } from './apkManifest';

export interface InAppApkUpdateProgress {
  phase: 'idle' | 'downloading' | 'verifying' | 'opening_installer' | 'error';
  /** From 0 to 1. */
  progress: number;
  downloadedBytes: number;
  /** 0 while unknown. */
  totalBytes: number;
  message: string;
}

const idle: InAppApkUpdateProgress = {
  phase: 'idle',
  progress: 0,
  downloadedBytes: 0,
  totalBytes: 0,
  message: '',
};
const packageType = 'application/vnd.android.package-archive';
/** Starts a new task and lets the installer read the file. */
const installFlags = 268435457;

/**
 * Replaced by a new object at each change and not altered in place, so a snapshot taken earlier
 * keeps its values.
 */
let current = idle;
let isInstalling = false;
const listeners = new Set<() => void>();

function publish(next: InAppApkUpdateProgress) {
  current = next;
  // Goes over a copy, so a listener that subscribes or unsubscribes while it is called does not
  // change this round.
  for (const listener of [...listeners]) listener();
}

export const getInAppApkUpdateProgress = (): InAppApkUpdateProgress => current;

export function subscribeInAppApkUpdateProgress(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export const resetInAppApkUpdateProgress = (): void => publish(idle);

/** Packages of earlier updates go too: each is as large as the app. */
async function removeOldPackages(folder: string) {
  // The pattern has to match the name that install gives the package, such as
  // korvel-update-build-41.apk. Other files in the cache folder stay.
  const old = (await files.list(folder)).filter((uri) => /korvel-update-build-\d+\.apk$/.test(uri));
  await Promise.all(old.map(files.remove));
}

async function download({ apkUrl, fileSizeBytes = 0 }: ApkUpdateManifest, target: string) {
  // With 5 MB of 20 MB the progress is 0.25. An unknown total gives 0 and not a division by zero,
  // and bytes beyond the announced total are held at 1.
  const tell = (downloadedBytes: number, totalBytes: number) =>
    publish({
      phase: 'downloading',
      progress: totalBytes > 0 ? Math.min(1, downloadedBytes / totalBytes) : 0,
      downloadedBytes,
      totalBytes,
      message: 'Downloading update inside Korvel…',
    });
  tell(0, fileSizeBytes);
  await files.download({
    url: apkUrl,
    to: target,
    headers: { Accept: packageType },
    // When the download reports no total, the size from the manifest stands in.
    onProgress: ({ bytesWritten, totalBytes }) => tell(bytesWritten, totalBytes || fileSizeBytes),
  });
}

/** Answers the size of a package that is what the manifest promised. */
async function verify({ fileSizeBytes, md5, sha256 }: ApkUpdateManifest, target: string): Promise<number> {
  const total = fileSizeBytes ?? 0;
  publish({
    phase: 'verifying',
    progress: 1,
    downloadedBytes: total,
    totalBytes: total,
    message: 'Verifying the signed update…',
  });
  const found = await files.info(target, { md5: Boolean(md5) });
  if (!found.exists) throw new Error('The update download did not finish.');
  if (found.size === 0) throw new Error('The downloaded update is incomplete.');
  if (fileSizeBytes !== undefined && found.size !== fileSizeBytes) {
    throw new Error('Update size verification failed. Please retry.');
  }
  // Digests in a manifest may be written in capitals, hence the lower case. The sha256 is worked
  // out only if the manifest has one and the md5 has not already failed.
  const isIntact =
    (!md5 || found.md5 === md5.toLowerCase()) &&
    (!sha256 || (await files.sha256(target)) === sha256.toLowerCase());
  if (!isIntact) throw new Error('Update checksum verification failed. Please retry.');
  return found.size;
}

async function openInstaller(target: string) {
  const installer = nativeModules.selfUpdateInstaller;
  if (installer?.installVerifiedApk) {
    await installer.installVerifiedApk(target);
    return;
  }
  // Another app cannot open a file in this app's cache by its path, so the system installer gets a
  // content address, which the flags let it read.
  const data = await files.contentAddress(target);
  if (!data) throw new Error('Update storage is not available.');
  await startAndroidActivity('android.intent.action.INSTALL_PACKAGE', {
    data,
    type: packageType,
    flags: installFlags,
    extra: {
      'android.intent.extra.NOT_UNKNOWN_SOURCE': true,
      'android.intent.extra.RETURN_RESULT': false,
    },
  });
}

async function install(manifest: ApkUpdateManifest) {
  const folder = await files.cacheDirectory();
  if (!folder) throw new Error('Update storage is not available.');
  // Failing to tidy up must not stop the update.
  await removeOldPackages(folder).catch(() => undefined);
  // The folder is joined as it stands, so it has to end in a slash.
  const target = `${folder}korvel-update-build-${manifest.latestBuildNumber}.apk`;
  await download(manifest, target);
  const size = await verify(manifest, target);
  publish({
    phase: 'opening_installer',
    progress: 1,
    downloadedBytes: size,
    totalBytes: size,
    message: 'Installing the verified update automatically…',
  });
  await openInstaller(target);
}

/**
 * Answers whether the verified package was handed to the installer; never fails. One install runs at a time, and a
 * second call is refused.
 */
export async function installApkUpdateInApp(manifest: ApkUpdateManifest): Promise<boolean> {
  // A refusal publishes nothing: the progress of an install that is under way stays untouched.
  if (isInstalling || !isTrustedPackageAddress(manifest.apkUrl)) return false;
  // Set before the first await, so a second call made right after the first already finds it.
  isInstalling = true;
  try {
    await install(manifest);
    return true;
  } catch (error) {
    const message = (error instanceof Error && error.message) || 'The update could not be installed.';
    publish({ ...idle, phase: 'error', message });
    return false;
  } finally {
    isInstalling = false;
  }
}
