/*
 * Turns whatever stopped a restore into one sentence for the person at the device. A
 * UserActionError already carries such a sentence and a full storage has its own; the rest is
 * looked up by the error's message.
 */
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { isStorageFullError } from '@/platform/storage/storageErrors';

/**
 * The first match wins, so order matters: a message with both BACKUP_ and "network" in it counts
 * as a damaged backup, not as a bad connection.
 */
const TEXTS: ReadonlyArray<readonly [RegExp, string]> = [
  [
    /INVALID_FORMAT/,
    'This file is not a valid Korvel backup. It may be corrupted or from an incompatible version.',
  ],
  [/BACKUP_/, 'This backup is damaged or incomplete. Nothing was changed. Choose another one.'],
  [/LOCAL_MISSING/, 'Local backup file not found. It may have already been synced or cleaned.'],
  [/RESTORE_TILLS_BUSY/, 'Somebody is selling on this device. Try again when the till is quiet.'],
  [/NOT_CONNECTED/, 'Not connected to Google Drive. Reconnect and try again.'],
  [/drive|network|fetch|timeout/i, 'Could not download this backup. Check your connection and try again.'],
];

/** Why nothing was restored. */
export function restoreFailure(error: unknown): string {
  if (error instanceof UserActionError) return error.message;
  if (isStorageFullError(error)) {
    return 'This device has too little room for the restore. Nothing was changed. Free some space, then try again.';
  }
  // A thrown value that is no Error gives '', which matches no pattern and ends in the general
  // text.
  const message = error instanceof Error ? error.message : '';
  return (
    TEXTS.find(([pattern]) => pattern.test(message))?.[1] ??
    'The restore did not finish. Nothing was changed. Please try again.'
  );
}
