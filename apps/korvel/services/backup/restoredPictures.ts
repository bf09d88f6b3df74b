import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { signedInHere } from '@/apps/korvel/services/session/ownStores';
import { createTaskQueue } from '@/platform/values/taskQueue';
import type { BackupIndex, PicturePiece, PiecePlace } from './backupForm';
import type { DriveBackupFile } from './driveStore';
import { picturesMissing, restorePictures } from './pictures';

// A restore is done before its large pictures are there: a thousand of them take a while, in which phones are put away.

interface Left {
  backupId: string;
  businessId: string;
  /** The backup's name, as people see it. */
  name: string;
  pictures: readonly PicturePiece[];
  /** Absent: of a file that only a person can open again. */
  drive?: DriveBackupFile;
}

const left = createJsonStore<Left | null>({
  key: 'korvel.picturesToRestore.v1',
  defaults: () => null,
  owner: 'installation',
});

interface Opened {
  index: Pick<BackupIndex, 'backupId' | 'businessId' | 'pictures'>;
  place: PiecePlace;
  name: string;
  drive?: DriveBackupFile;
  isFile?: true;
}

const inTurn = createTaskQueue();
let running = 0;

async function bring({ backupId, pictures }: Left, place: PiecePlace): Promise<void> {
  running += 1;
  try {
    const failed = await inTurn(() => restorePictures(pictures, place));
    // Another backup may have been restored meanwhile, whose pictures are still to come.
    if (failed === 0) await left.update((now) => (now?.backupId === backupId ? null : now));
  } finally {
    running -= 1;
  }
}

/**
 * Brings the pictures behind everything else. What doesn't come now comes later. A backup that the device
 * keeps by itself has no pictures of its own: what is gone from here is in none of those.
 */
export async function bringPictures({ index, place, name, drive, isFile }: Opened): Promise<void> {
  const pictures = drive || isFile ? await picturesMissing(index.pictures) : [];
  const { backupId, businessId } = index;
  const known =
    pictures.length > 0 ? { backupId, businessId, name, pictures, ...(drive && { drive }) } : null;
  await left.save(known);
  if (known) await bring(known, place);
}

/** Somebody has opened the file again whose pictures were still to come. */
export async function goOnWith({ index, place }: Opened): Promise<void> {
  const known = await left.load();
  if (known?.backupId === index.backupId) await bring(known, place);
}

/** Goes on with the pictures after a restart, or once there is a line again. */
export async function goOnFromDrive(): Promise<void> {
  const known = await left.load();
  if (!known?.drive || running > 0) return;
  // They are in the drive of whoever restored them, and the next owner at this device has another.
  if ((await signedInHere())?.businessId !== known.businessId) return;
  const { openDriveBackup } = await import('./driveStore');
  await bring(known, (await openDriveBackup(known.drive)).place);
}

/** Pictures that wait for a person, and the file that has them. */
export async function picturesOfFile(
  businessId: string,
): Promise<{ backupId: string; name: string; count: number } | null> {
  const known = await left.load();
  if (known?.businessId !== businessId || known.drive || running > 0) return null;
  const { length: count } = await picturesMissing(known.pictures);
  return count > 0 ? { backupId: known.backupId, name: known.name, count } : null;
}
