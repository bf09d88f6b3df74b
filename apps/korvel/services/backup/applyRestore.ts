import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { haveHeard } from '@/apps/korvel/offline/sync/syncCursors';
import { normalizeBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { requireOwnerAtCounter } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { adoptPasswordlessWorkspace } from '@/apps/korvel/services/session/setup/passwordlessWorkspace';
import { commitSelectedBusinessBranch } from '@/apps/korvel/services/session/workplace';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { operationalSyncCoordinator } from '@/apps/korvel/services/sync/operationalSyncCoordinator';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import type { LargeFile } from '@/platform/storage/largeFiles';
import { fillText } from '@/platform/values/filledText';
import {
  type BackupIndex,
  countsOf,
  INVALID_FORMAT,
  type PiecePlace,
  piecesOf,
  readPiece,
  readPieceBytes,
} from './backupForm';
import { loadPayload } from './backupRegistry';
import { backupSession, isInCloud } from './backupSession';
import { whileNobodyCopies } from './copyBusiness';
import { copyToDevice } from './createBackup';
import { openDeviceFolder } from './deviceFolder';
import { type DriveBackupFile, openDriveBackup } from './driveStore';
import { asEarlier, fromEarlierForm } from './earlierForm';
import { withPictures } from './pictures';
import { openPlainFile } from './plainFile';
import { recordRestoreAudit } from './restoreAuditLog';
import { restoreBusiness } from './restoreBusiness';
import { bringPictures, goOnWith } from './restoredPictures';
import { restoreFailure } from './restoreFailure';

/** A backup that can be restored, wherever it lies. */
export interface OpenedBackup {
  index: BackupIndex;
  place: PiecePlace;
  /** The name that people see. */
  name: string;
  /** Absent: on this device. From the drive each piece takes a request: they are fetched before anything else. */
  drive?: DriveBackupFile;
  /** The backup came from somewhere else, and a person opened it. */
  isFile?: true;
}

export async function openDeviceBackup(backupId: string, name: string): Promise<OpenedBackup> {
  const index = await loadPayload(backupId);
  if (!index) throw new Error('LOCAL_MISSING');
  return { index, place: withPictures(await openDeviceFolder(), index.pictures), name };
}

export const openBackupOfDrive = async (file: DriveBackupFile): Promise<OpenedBackup> => ({
  ...(await openDriveBackup(file)),
  name: file.name,
  drive: file,
});

/** Earlier versions wrote one text. */
const MOST_TEXT_BYTES = 256 * 1024 * 1024;

async function openEarlierFile(file: LargeFile): Promise<Pick<OpenedBackup, 'index' | 'place'>> {
  if (file.size > MOST_TEXT_BYTES) throw new Error(INVALID_FORMAT);
  let told: unknown;
  try {
    told = JSON.parse(new TextDecoder().decode(await file.read(0, file.size)));
  } catch {
    throw new Error(INVALID_FORMAT);
  }
  const place = await openDeviceFolder();
  return {
    index: await fromEarlierForm(asEarlier(told), await isInCloud(await backupSession()), place),
    place,
  };
}

export async function openBackupOfFile(file: LargeFile): Promise<OpenedBackup> {
  const [first] = await file.read(0, 1);
  const isText = first === '{'.charCodeAt(0);
  const found = await (isText ? openEarlierFile(file) : openPlainFile(file));
  const opened: OpenedBackup = { ...found, name: file.name, isFile: true };
  void goOnWith(opened).catch(() => undefined);
  return opened;
}

/** "new_pos" keeps this installation apart from the till of the backup; "owner_monitor" is one that only watches. */
export type RestoreDeviceMode = 'replace_pos' | 'new_pos' | 'owner_monitor';

export interface RestoreChoice {
  /** Only this branch, and what belongs to the whole business. */
  branchId?: string;
  deviceMode: RestoreDeviceMode;
  onProgress?(completed: number, total: number): void;
}

const AT_ONCE = 3;

/** A slow line may be cut at any time: what has come stays, and is not fetched again. */
async function fetchPieces({ index, place }: OpenedBackup, onPiece: () => void): Promise<PiecePlace> {
  const folder = await openDeviceFolder();
  const wanted = piecesOf(index);
  let next = 0;
  const fetchNext = async () => {
    for (let piece = wanted[next]; piece; piece = wanted[next]) {
      next += 1;
      const isHere =
        (await folder.has(piece.hash)) && (await readPieceBytes(piece, folder).catch(() => null));
      if (!isHere) await folder.put(piece.hash, await place.get(piece.hash));
      onPiece();
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, fetchNext));
  return folder;
}

/**
 * Whether a cloud has ever told something of the business: its backup says so, whoever is signed in here now.
 */
async function wasInCloud({ index, place }: OpenedBackup): Promise<boolean> {
  for (const piece of index.tables.sync_cursors ?? []) {
    if (haveHeard(await readPiece(piece, place))) return true;
  }
  return false;
}

const isOfCloud = async (backup: OpenedBackup, session: KorvelSession): Promise<boolean> =>
  (await wasInCloud(backup)) ||
  (backup.index.businessId === session.businessId && (await isInCloud(session)));

/**
 * Counts the records that were changed since the backup and come back over it, by kind: a cloud knows them,
 * or will hear of them. Undefined where no cloud has the business, and everything becomes as it was.
 */
export async function whatStaysNewer(backup: OpenedBackup): Promise<Record<string, number> | undefined> {
  if (!(await isOfCloud(backup, await backupSession()))) return undefined;
  const { businessId, exportedAt } = backup.index;
  const since = { where: 'updated_at > ?', params: [exportedAt] };
  const counts = await Promise.all(
    recordKinds().map(async (kind) => [kind.name, await kind.count({ businessId }, since)] as const),
  );
  return Object.fromEntries(counts);
}

/**
 * A backup of another business comes to the new phone of an owner who lost theirs. One that no cloud has becomes one more of
 * their businesses, also where the phone has an account by now; only a cloud says whose the others are.
 */
async function mayRestore(backup: OpenedBackup, session: KorvelSession): Promise<void> {
  const { index } = backup;
  if (index.businessId === session.businessId) return;
  if (!(await wasInCloud(backup)) && (session.role === 'owner' || !(await isInCloud(session)))) return;
  throw new UserActionError(
    fillText(
      'This backup is of another business: {business}. Sign in there on this device, then restore it.',
      { business: index.businessName ?? index.businessId },
    ),
  );
}

async function goThere({ index }: OpenedBackup, session: KorvelSession): Promise<void> {
  const { businessId } = index;
  if (businessId === session.businessId) return;
  const branches = await branchService.getCachedBranches(businessId);
  const branch = branches.find(({ isPrimary }) => isPrimary) ?? branches[0];
  const branchId = branch?.id ?? index.branchIds[0];
  if (!branchId) return;
  const profile = await getBusinessProfile(businessId);
  const { businessName, ownerDisplayName, country, currency, timezone } = profile;
  const businessVertical = branch?.businessVertical ?? normalizeBusinessVertical(profile.businessType ?? '');
  const branchName = branch?.branchName;
  if (session.role === 'owner') {
    await adoptPasswordlessWorkspace(
      {
        ownerName: ownerDisplayName ?? session.firstName ?? '',
        businessName,
        businessType: businessVertical,
        branchName: branchName ?? '',
        location: '',
        country: country ?? 'PH',
        currency: currency ?? '',
        timezone: timezone ?? '',
      },
      { businessId, branchId },
    );
    return;
  }
  const place = { businessId, branchId, businessVertical, businessName, branchName };
  await commitSelectedBusinessBranch({ ...place, role: session.role }, session);
}

const ofAudit = ({ index, name }: OpenedBackup) => ({
  backupFile: name,
  backupExportedAt: index.exportedAt,
  recordCounts: countsOf(index),
});

/** Puts the backup in the place of what the device has. Whatever fails, the device is as before. */
export async function applyRestore(
  backup: OpenedBackup,
  { branchId, deviceMode, onProgress }: RestoreChoice,
): Promise<void> {
  await requireRight('settings.manage');
  await requireOwnerAtCounter('restore');
  const session = await backupSession();
  const { index } = backup;
  try {
    await mayRestore(backup, session);
    await whileNobodyCopies(async () => {
      const steps = piecesOf(index).length * (backup.drive ? 3 : 2);
      let fetched = 0;
      const onPiece = () => {
        fetched += 1;
        onProgress?.(fetched, steps);
      };
      const place = backup.drive ? await fetchPieces(backup, onPiece) : backup.place;
      // An answer that is on its way is heard by the restored records.
      await operationalSyncCoordinator.quiesce().catch(() => undefined);
      await restoreBusiness(index, place, {
        branchId,
        isInCloud: await isOfCloud(backup, session),
        userId: session.userId,
        isSameTill: deviceMode === 'replace_pos',
        copyBefore: () => copyToDevice('full'),
        onProgress: (completed) => onProgress?.(fetched + completed, steps),
      });
    });
  } catch (error) {
    // Others read it too, in the list of restores and in a notice: "LOCAL_MISSING" tells them nothing.
    const errorMessage = restoreFailure(error);
    await recordRestoreAudit({ ...ofAudit(backup), success: false, errorMessage }, session);
    throw error;
  } finally {
    operationalSyncCoordinator.resume();
  }
  await goThere(backup, session);
  await recordRestoreAudit(
    { ...ofAudit(backup), success: true },
    { ...session, businessId: index.businessId },
  );
  void bringPictures(backup).catch(() => undefined);
}
