import type { FileStatus, FileUploadStatus } from '@/apps/korvel/offline/printing/fileRecords';
import { wholeTimeText } from '@/platform/values/timeTexts';
import type { KitStatusTone } from '@/ui/kit/KitStatusChip';

export const uploadStatuses: Readonly<Record<FileUploadStatus, { label: string; tone: KitStatusTone }>> = {
  metadata_only: { label: 'Metadata only', tone: 'warning' },
  queued: { label: 'Pending sync', tone: 'warning' },
  uploaded: { label: 'Synced', tone: 'success' },
  failed: { label: 'Needs review', tone: 'danger' },
};

export const fileStatuses: Readonly<Record<FileStatus, string>> = {
  active: 'Active',
  replaced: 'Replaced',
  expired: 'Expired',
  cleanup_queued: 'Cleanup needed',
  deleted: 'Deleted',
};

export const fileTypes = [
  { key: 'all', label: 'All file types' },
  { key: 'product', label: 'Product photos' },
  { key: 'customer', label: 'Customer photos' },
  { key: 'employee', label: 'Employee photos' },
  { key: 'business_logo', label: 'Business logos' },
  { key: 'receipt', label: 'Receipt proofs' },
  { key: 'kiosk', label: 'Kiosk files' },
  { key: 'purchase_order', label: 'Purchase order files' },
  { key: 'payroll', label: 'Payroll files' },
] as const;

export const timeText = (time: string | undefined): string => (time ? wholeTimeText(time) : 'Not set');

export function sizeText(bytes: number | undefined): string {
  if (!bytes) return 'Unknown size';
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1024 ** 2) return `${(bytes / 1024).toFixed(1)} KB`;
  if (bytes < 1024 ** 3) return `${(bytes / 1024 ** 2).toFixed(1)} MB`;
  return `${(bytes / 1024 ** 3).toFixed(1)} GB`;
}

/** "business_logo" reads "Business Logo". */
export const titleText = (id: string): string =>
  id.replaceAll('_', ' ').replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
