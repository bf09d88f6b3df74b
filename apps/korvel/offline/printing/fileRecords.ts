import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import { searchForm } from '@/platform/values/searchForm';

/** The folders for a business's files in its drive. */
export const korvelGoogleDriveFolders = {
  logos: 'korvel/logos',
  products: 'korvel/products',
  customers: 'korvel/customers',
  receipts: 'korvel/receipts',
  kiosk: 'korvel/kiosk',
  employees: 'korvel/employees',
  purchaseOrders: 'korvel/purchase-orders',
  documents: 'korvel/documents',
} as const;

export type FolderKey = keyof typeof korvelGoogleDriveFolders;

export type FileOwnerType =
  | 'product'
  | 'customer'
  | 'employee'
  | 'business_logo'
  | 'receipt'
  | 'kiosk'
  | 'purchase_order'
  | 'payroll'
  | 'document';

export type FileUploadStatus = 'metadata_only' | 'queued' | 'uploaded' | 'failed';

export type FileStatus = 'active' | 'replaced' | 'expired' | 'cleanup_queued' | 'deleted';

/** The facts about a stored file; its bytes lie elsewhere. */
export interface StoredFileRecord extends BusinessRecord {
  ownerType: FileOwnerType;
  /** Absent while the owner has not been saved yet. */
  ownerId?: string;
  folderKey: FolderKey;
  folderPath: string;
  fileName: string;
  /** The file's name when it was picked. */
  originalFileName?: string;
  mimeType?: string;
  fileSize?: number;
  localUri?: string;
  uploadStatus: FileUploadStatus;
  status: FileStatus;
  retentionExpiresAt?: string;
  metadata: Record<string, unknown> & { path: string };
  createdAt: string;
  createdBy?: string;
}

/** A file that nobody needs any more. It waits for a person's word. */
export interface FileCleanupEntry extends BusinessRecord {
  /** Absent: something to look at by hand. */
  fileId?: string;
  reason: string;
  status: 'queued' | 'failed' | 'done';
  cleanupAfter: string;
  details?: Record<string, unknown>;
  createdAt: string;
  createdBy?: string;
}

/**
 * The text that a search looks through: each part on a line of its own, so that nothing is found across two.
 */
export const searchText = (...parts: ReadonlyArray<string | undefined>): string =>
  parts
    .filter(Boolean)
    .map((part) => searchForm(part))
    .join('\n');

export const storedFiles = declareRecords<StoredFileRecord>({
  name: 'stored_files',
  version: 2,
  changes: { 2: ['search'] },
  isSearched: true,
  columns: {
    created_at: (file) => file.createdAt,
    owner_type: (file) => file.ownerType,
    owner_id: (file) => file.ownerId,
    status: (file) => file.status,
    upload_status: (file) => file.uploadStatus,
    due_at: (file) => (file.status === 'active' ? file.retentionExpiresAt : undefined),
    search: (file) =>
      searchText(
        file.fileName,
        file.originalFileName,
        file.folderPath,
        file.ownerType,
        file.ownerId,
        file.uploadStatus,
        file.status,
      ),
  },
  indexes: ['created_at', 'owner_type, owner_id', 'upload_status, owner_type, status', 'due_at'],
  domains: ['files'],
});

export const fileCleanups = declareRecords<FileCleanupEntry>({
  name: 'file_cleanups',
  columns: {
    cleanup_after: (entry) => entry.cleanupAfter,
    status: (entry) => entry.status,
    search: (entry) => searchText(entry.reason, entry.status, entry.fileId, entry.createdBy),
  },
  indexes: ['cleanup_after'],
  domains: ['files'],
});
