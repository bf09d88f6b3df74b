import {
  type FileCleanupEntry,
  type FileOwnerType,
  type FolderKey,
  fileCleanups,
  korvelGoogleDriveFolders,
  type StoredFileRecord,
  storedFiles,
} from '@/apps/korvel/offline/printing/fileRecords';
import { type Together, within, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import { searchForm } from '@/platform/values/searchForm';
import { shortId } from './shortId';

export interface FileInput
  extends Pick<
    StoredFileRecord,
    | 'businessId'
    | 'branchId'
    | 'ownerType'
    | 'ownerId'
    | 'folderKey'
    | 'fileName'
    | 'originalFileName'
    | 'mimeType'
    | 'fileSize'
    | 'localUri'
    | 'retentionExpiresAt'
    | 'createdBy'
  > {
  metadata?: Record<string, unknown>;
}

export interface CleanupInput {
  businessId: string;
  branchId?: string;
  fileId?: string;
  reason: string;
  /** Absent: at once. */
  cleanupAfter?: string;
  details?: Record<string, unknown>;
  createdBy?: string;
}

export interface FilePage {
  search?: string;
  after?: string | null;
  limit?: number;
}

export interface FileCounts {
  files: number;
  /** Known here, and not in the business's drive. */
  pending: number;
  cleanups: number;
}

export const getKorvelGoogleDriveFolder = (folderKey: FolderKey): string =>
  korvelGoogleDriveFolders[folderKey];

/** Every drive and every device takes these letters. */
export const safeFileName = (fileName: string): string =>
  fileName
    .trim()
    .replace(/[^\w.-]+/g, '-')
    .replace(/^-+|-+$/g, '') || 'file';

export const buildKorvelFilePath = (folderKey: FolderKey, fileName: string): string =>
  `${getKorvelGoogleDriveFolder(folderKey)}/${safeFileName(fileName)}`;

function newRecord(file: FileInput, uploadStatus: StoredFileRecord['uploadStatus']): StoredFileRecord {
  const now = new Date().toISOString();
  return {
    ...file,
    id: shortId('korvel-file'),
    folderPath: getKorvelGoogleDriveFolder(file.folderKey),
    uploadStatus,
    status: 'active',
    metadata: { ...file.metadata, path: buildKorvelFilePath(file.folderKey, file.fileName) },
    createdAt: now,
    updatedAt: now,
  };
}

function newCleanup(entry: CleanupInput): FileCleanupEntry {
  const now = new Date().toISOString();
  return {
    ...entry,
    id: shortId('file-cleanup'),
    status: 'queued',
    cleanupAfter: entry.cleanupAfter ?? now,
    createdAt: now,
    updatedAt: now,
  };
}

async function store(record: StoredFileRecord): Promise<StoredFileRecord> {
  const [saved] = await storedFiles.save([record]);
  return saved ?? record;
}

/**
 * Answers what the device knows of the business's files. It touches none: one that nobody needs waits until
 * somebody confirms.
 */
export const fileService = {
  listFilesForOwner: (
    businessId: string,
    ownerType: FileOwnerType,
    ownerId?: string,
  ): Promise<StoredFileRecord[]> =>
    storedFiles.find(
      { businessId },
      {
        where: `owner_type = ? AND status = 'active'${ownerId ? ' AND owner_id = ?' : ''}`,
        params: ownerId ? [ownerType, ownerId] : [ownerType],
        order: 'created_at DESC, id DESC',
      },
    ),

  queueUpload: ({
    file,
    uploadWhenConfigured,
  }: {
    file: FileInput;
    uploadWhenConfigured: boolean;
  }): Promise<StoredFileRecord> => store(newRecord(file, uploadWhenConfigured ? 'queued' : 'metadata_only')),

  async replaceFile(
    {
      currentFileId,
      replacement,
      cleanupReason = 'replaced',
    }: {
      currentFileId?: string;
      replacement: FileInput;
      cleanupReason?: string;
    },
    given?: Together,
  ): Promise<StoredFileRecord> {
    const record = newRecord(replacement, 'metadata_only');
    return within(given, async (together) => {
      const { businessId } = replacement;
      const replaced = currentFileId && (await storedFiles.get({ businessId }, currentFileId, together));
      if (replaced) {
        await storedFiles.save([{ ...replaced, status: 'cleanup_queued' }], together);
        const cleanup = newCleanup({
          businessId,
          branchId: replaced.branchId,
          fileId: replaced.id,
          reason: cleanupReason,
          details: { replacedByFileId: record.id },
          createdBy: replacement.createdBy,
        });
        await fileCleanups.save([cleanup], together);
      }
      const [saved] = await storedFiles.save([record], together);
      return saved ?? record;
    });
  },

  /** Once for each file, however often it is asked. */
  queueExpired: ({
    businessId,
    fileId,
    cleanupAfter,
  }: Pick<CleanupInput, 'businessId' | 'cleanupAfter'> & { fileId: string }): Promise<void> =>
    writeTogether(async (together) => {
      const file = await storedFiles.get({ businessId }, fileId, together);
      if (file?.status !== 'active') return;
      await storedFiles.save([{ ...file, status: 'expired' }], together);
      const { branchId } = file;
      const cleanup = newCleanup({ businessId, branchId, fileId, reason: 'expired', cleanupAfter });
      await fileCleanups.save([cleanup], together);
    }),

  keepUntil: ({
    businessId,
    fileId,
    retentionExpiresAt,
  }: Pick<StoredFileRecord, 'businessId' | 'retentionExpiresAt'> & { fileId: string }): Promise<void> =>
    writeTogether(async (together) => {
      const file = await storedFiles.get({ businessId }, fileId, together);
      if (file?.status === 'active') await storedFiles.save([{ ...file, retentionExpiresAt }], together);
    }),

  /** The files of all branches, newest first. */
  listFiles: (
    businessId: string,
    { search, ownerType, ...page }: FilePage & { ownerType?: FileOwnerType } = {},
  ): Promise<RecordPage<StoredFileRecord>> =>
    storedFiles.page(
      { businessId },
      {
        ...page,
        by: 'created_at',
        descending: true,
        search: searchForm(search),
        ...(ownerType && { where: 'owner_type = ?', params: [ownerType] }),
      },
    ),

  /** Counts the files of all branches. */
  async countFiles(businessId: string, ownerType?: FileOwnerType): Promise<FileCounts> {
    const ofOwner = ownerType ? { where: 'owner_type = ?', params: [ownerType] } : {};
    const waiting = `upload_status IN ('queued', 'metadata_only') AND status <> 'deleted'${ownerType ? ' AND owner_type = ?' : ''}`;
    const [files, pending, cleanups] = await Promise.all([
      storedFiles.count({ businessId }, ofOwner),
      storedFiles.count({ businessId }, { ...ofOwner, where: waiting }),
      fileCleanups.count({ businessId }, { where: "status = 'queued'" }),
    ]);
    return { files, pending, cleanups };
  },

  /** The clean-ups of all branches, the one that is due first in front. */
  listCleanupQueue: (
    businessId: string,
    { search, ...page }: FilePage = {},
  ): Promise<RecordPage<FileCleanupEntry>> =>
    fileCleanups.page({ businessId }, { ...page, by: 'cleanup_after', search: searchForm(search) }),
};
