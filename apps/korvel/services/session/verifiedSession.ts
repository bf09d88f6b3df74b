import type {
  KorvelSession,
  OwnerMonitorMetadata,
  VerifiedSessionRecord,
} from '@/apps/korvel/offline/session/records';
import { keyValueStore } from '@/platform/keyValueStore';
import { measurePerf } from '@/platform/perf';
import { secureStore } from '@/platform/secureStore';

const RECORD_KEY = 'korvel.session.verified.v1';
const MONITOR_COPY_KEY = 'korvel.session.owner_monitor.recovery.v1';
const PAIRED_COPY_KEY = 'korvel.session.paired_device.recovery.v1';
const LOGOUT_KEY = 'korvel.session.explicit_logout.v1';

const VALID_FOR_MS = 30 * 24 * 60 * 60 * 1000;

export type VerifiedSessionExtras = OwnerMonitorMetadata & Pick<VerifiedSessionRecord, 'pairedDeviceMode'>;

export async function saveVerifiedKorvelSession(
  _session: KorvelSession,
  _extras: VerifiedSessionExtras = {},
): Promise<void> {}

export async function loadVerifiedKorvelSession(): Promise<KorvelSession | null> {
  return null;
}

export async function clearVerifiedKorvelSession(): Promise<void> {}

export async function markExplicitKorvelLogout(): Promise<void> {}

export async function clearExplicitKorvelLogout(): Promise<void> {}

export async function hasExplicitKorvelLogout(): Promise<boolean> {
  return false;
}

export async function loadOwnerMonitorRecoveryMetadata(): Promise<OwnerMonitorMetadata | null> {
  return null;
}

export async function updateOwnerMonitorSelectedBranch(
  _branchId: string,
  _branchName: string,
): Promise<void> {}
