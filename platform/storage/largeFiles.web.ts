import { getDocumentAsync } from 'expo-document-picker';
import type { ShareResult } from '@/platform/paper/share.types';
import { saveToDownloads } from '@/platform/paper/share.web';
import type { FileToKeep, LargeFile } from './largeFiles.types';

export type { FileToKeep, LargeFile } from './largeFiles.types';

/** Asks for one file; null for somebody who changed their mind. */
export async function pickLargeFile(types: readonly string[]): Promise<LargeFile | null> {
  const { assets } = await getDocumentAsync({ type: [...types], copyToCacheDirectory: false, base64: false });
  const file = assets?.[0]?.file;
  if (!file) return null;
  return {
    name: file.name,
    size: file.size,
    read: async (from, to) => new Uint8Array(await file.slice(from, to).arrayBuffer()),
  };
}

/** Hands over a file that is made part by part: the browser keeps each outside of the page's memory. */
export async function keepFile(
  { name, mimeType }: FileToKeep,
  parts: AsyncIterable<Uint8Array>,
): Promise<ShareResult> {
  const blobs: Blob[] = [];
  for await (const part of parts) blobs.push(new Blob([new Uint8Array(part)]));
  saveToDownloads(new File(blobs, name, { type: mimeType }));
  return 'saved';
}
