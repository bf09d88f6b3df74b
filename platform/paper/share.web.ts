import { readBytes } from '@/platform/storage/files.web';
import type { SharedFile, SharedText, ShareResult } from './share.types';

export type { SharedFile, SharedText, ShareResult } from './share.types';

async function share(content: ShareData): Promise<ShareResult> {
  if (!navigator.canShare?.(content)) return 'not_available';
  try {
    await navigator.share(content);
    return 'shared';
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return 'dismissed';
    return 'not_available';
  }
}

export function saveToDownloads(file: File): void {
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = file.name;
  link.click();
  // The browser reads the file after this turn.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

export async function shareFile({ uri, mimeType, title }: SharedFile): Promise<ShareResult> {
  const name = decodeURIComponent(uri.split('/').at(-1) ?? 'file');
  const file = new File([await readBytes(uri)], name, { type: mimeType });
  const result = await share({ files: [file], title });
  if (result !== 'not_available') return result;
  saveToDownloads(file);
  return 'saved';
}

export function shareText(content: SharedText): Promise<ShareResult> {
  return share(content);
}
