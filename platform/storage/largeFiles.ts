import { getDocumentAsync } from 'expo-document-picker';
import { File, FileMode, Paths } from 'expo-file-system';
import { shareFile } from '@/platform/paper/share';
import type { ShareResult } from '@/platform/paper/share.types';
import type { FileToKeep, LargeFile } from './largeFiles.types';

export type { FileToKeep, LargeFile } from './largeFiles.types';

/** Asks for one file; null for somebody who changed their mind. */
export async function pickLargeFile(types: readonly string[]): Promise<LargeFile | null> {
  const { assets } = await getDocumentAsync({ type: [...types], copyToCacheDirectory: true });
  const [picked] = assets ?? [];
  if (!picked) return null;
  const file = new File(picked.uri);
  return {
    name: picked.name,
    size: file.size ?? 0,
    async read(from, to) {
      const handle = file.open(FileMode.ReadOnly);
      try {
        handle.offset = from;
        return handle.readBytes(to - from);
      } finally {
        handle.close();
      }
    },
  };
}

/** Hands over a file that is written part by part, for a place that its owner chooses. */
export async function keepFile(
  { name, mimeType, title }: FileToKeep,
  parts: AsyncIterable<Uint8Array>,
): Promise<ShareResult> {
  const file = new File(Paths.cache, name);
  file.create({ overwrite: true });
  const handle = file.open(FileMode.ReadWrite);
  try {
    for await (const part of parts) handle.writeBytes(part);
  } finally {
    handle.close();
  }
  return shareFile({ uri: file.uri, mimeType, title });
}
