import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { getDedicatedBusinessModule } from '@/apps/korvel/services/workspace/deviceMode';
import { installsPackages } from '@/platform/app/androidActivity';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { request } from '@/platform/cloud/http';
import { networkState } from '@/platform/cloud/network';
import { type ApkUpdateManifest, isManifestNewer, parseApkUpdateManifest } from './apkManifest';

export interface ApkUpdateCheck {
  status: 'up_to_date' | 'update_available' | 'not_configured' | 'offline' | 'error';
  manifest: ApkUpdateManifest | null;
  checkedAt: string;
}

const requestTimeoutMs = 12_000;
const reuseForMs = 15 * 60 * 1000;

const lastCheck = createJsonStore<ApkUpdateCheck | null>({
  key: 'korvel.apkUpdate.lastCheck.v1',
  defaults: () => null,
  owner: 'installation',
});

/** Hears every later check. */
export const subscribeApkUpdateChecks = lastCheck.subscribe;

/** Once the installed build has caught up with what was found, there is nothing left to install. */
function caughtUp(check: ApkUpdateCheck | null): ApkUpdateCheck | null {
  const isInstalled =
    check?.status === 'update_available' && check.manifest && !isManifestNewer(check.manifest);
  return isInstalled ? { ...check, status: 'up_to_date' } : check;
}

/** The result of the last check, as far as this run of the app knows. */
export const peekApkUpdateLastCheck = (): ApkUpdateCheck | null => lastCheck.peek() ?? null;

export async function getApkUpdateLastCheck(): Promise<ApkUpdateCheck | null> {
  try {
    const stored = await lastCheck.load();
    const known = caughtUp(stored);
    if (known !== stored) await lastCheck.update(caughtUp).catch(() => undefined);
    return known;
  } catch {
    return null;
  }
}

function manifestAddresses(configured: string): Set<string> {
  const { downloadBaseUrl } = buildSettings;
  if (!downloadBaseUrl || getDedicatedBusinessModule()) return new Set([configured]);
  return new Set([
    configured,
    `${downloadBaseUrl}/korvel/latest/manifest.json`,
    `${downloadBaseUrl}/latest/manifest.json`,
  ]);
}

/** The first good answer, else what became of the last address: null when it gave no answer at all. */
async function askForManifest(configured: string): Promise<Response | null> {
  let answer: Response | null = null;
  let attempt = 0;
  for (const address of manifestAddresses(configured)) {
    attempt += 1;
    // No cache on the way may answer with an old one.
    answer = await request(`${address}?t=${Date.now()}&attempt=${attempt}`, {
      headers: { Accept: 'application/json', 'Cache-Control': 'no-cache' },
      timeoutMs: requestTimeoutMs,
    }).catch(() => null);
    if (answer?.ok) break;
  }
  return answer;
}

async function isOffline(): Promise<boolean> {
  const facts = await networkState.read().catch(() => null);
  return facts?.isConnected === false || facts?.isInternetReachable === false;
}

async function lookForUpdate(configured: string): Promise<Omit<ApkUpdateCheck, 'checkedAt'>> {
  const answer = await askForManifest(configured);
  if (!answer && (await isOffline())) return { status: 'offline', manifest: null };
  const document: unknown = answer?.ok ? await answer.json().catch(() => null) : null;
  const manifest = parseApkUpdateManifest(document);
  if (!manifest) return { status: 'error', manifest: null };
  return { status: isManifestNewer(manifest) ? 'update_available' : 'up_to_date', manifest };
}

/** Never fails: whatever went wrong is the check's status. A recent result is used again unless forced. */
export async function checkForApkUpdate({ force = false } = {}): Promise<ApkUpdateCheck> {
  const now = Date.now();
  const checkedAt = new Date(now).toISOString();
  if (!installsPackages) return { status: 'not_configured', manifest: null, checkedAt };
  const recent = force ? null : await getApkUpdateLastCheck();
  const age = now - Date.parse(recent?.checkedAt ?? '');
  // A clock that was set back must not keep an old result alive for years.
  if (recent && age >= 0 && age < reuseForMs) return recent;

  const configured = buildSettings.updateManifestUrl;
  const found = configured
    ? await lookForUpdate(configured)
    : { status: 'not_configured' as const, manifest: null };
  const check: ApkUpdateCheck = { ...found, checkedAt };
  if (check.status !== 'offline') await lastCheck.save(check).catch(() => undefined);
  return check;
}
