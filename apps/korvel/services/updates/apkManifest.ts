import {
  getBusinessModuleApplicationId,
  getBusinessModuleNativeVersion,
} from '@/apps/korvel/services/workspace/deviceMode';
import { buildSettings } from '@/platform/cloud/buildSettings';

/** The facts that are published beside the package on the download host. */
export interface ApkUpdateManifest {
  latestVersion: string;
  latestBuildNumber: number;
  apkUrl: string;
  packageName?: string;
  sha256?: string;
  md5?: string;
  fileSizeBytes?: number;
  /** The size as it is shown. */
  fileSize?: string;
  required?: boolean;
  publishedAt?: string;
  releaseNotes?: string[];
}

const installed = getBusinessModuleNativeVersion();

export const CURRENT_VERSION: string = installed.versionName ?? buildSettings.appVersion;
export const CURRENT_BUILD_NUMBER: number = installed.versionCode ?? buildSettings.buildNumber;

const smallestPackage = 20 * 1024 * 1024;

/** Only the build's own download host hands out packages, and only where nobody on the way can change them. */
export function isTrustedPackageAddress(address: unknown): address is string {
  if (typeof address !== 'string' || !buildSettings.downloadBaseUrl) return false;
  try {
    const { protocol, origin, username } = new URL(address);
    return protocol === 'https:' && !username && origin === new URL(buildSettings.downloadBaseUrl).origin;
  } catch {
    return false;
  }
}

const isDigest = (value: unknown, length: number) =>
  !value || (typeof value === 'string' && value.length === length && /^[\da-f]+$/i.test(value));

/** Null for a document that breaks any rule: half of it is not to be believed either. */
export function parseApkUpdateManifest(document: unknown): ApkUpdateManifest | null {
  if (typeof document !== 'object' || document === null) return null;
  const manifest = document as Record<keyof ApkUpdateManifest, unknown>;
  const { latestVersion, latestBuildNumber, packageName, fileSizeBytes, releaseNotes } = manifest;
  const isValid =
    typeof latestVersion === 'string' &&
    /^\d+\.\d+\.\d+$/.test(latestVersion) &&
    Number.isSafeInteger(latestBuildNumber) &&
    Number(latestBuildNumber) >= 1 &&
    isTrustedPackageAddress(manifest.apkUrl) &&
    (!packageName || packageName === getBusinessModuleApplicationId()) &&
    isDigest(manifest.sha256, 64) &&
    isDigest(manifest.md5, 32) &&
    (fileSizeBytes === undefined ||
      (Number.isFinite(fileSizeBytes) && Number(fileSizeBytes) >= smallestPackage)) &&
    (!releaseNotes || Array.isArray(releaseNotes));
  return isValid ? (document as ApkUpdateManifest) : null;
}

const partsOf = (version: string) => version.split('.').map((part) => Number.parseInt(part, 10) || 0);

function isLaterVersion(version: string, than: string): boolean {
  const ours = partsOf(than);
  const theirs = partsOf(version);
  for (let index = 0; index < Math.max(ours.length, theirs.length); index += 1) {
    const difference = (theirs[index] ?? 0) - (ours[index] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return false;
}

/** Whether it describes a later build than the installed one. */
export function isManifestNewer({ latestBuildNumber, latestVersion }: ApkUpdateManifest): boolean {
  if (latestBuildNumber !== CURRENT_BUILD_NUMBER) return latestBuildNumber > CURRENT_BUILD_NUMBER;
  return isLaterVersion(latestVersion, CURRENT_VERSION);
}
