import { safeFileName } from '@/apps/korvel/services/files/fileService';
import { shareFile } from '@/platform/paper/share';
import { cacheDirectory, info, readBytes, writeBytes } from '@/platform/storage/files';

export interface GeneratedFile {
  uri?: string;
  fileName: string;
  mimeType: 'application/pdf' | 'image/png';
  /** The title of the share dialog. */
  title: string;
}

/** Hands a finished document to another app. */
export async function shareGeneratedFile({ uri, fileName, mimeType, title }: GeneratedFile): Promise<void> {
  if (!uri) throw new Error('Generate the document file before sharing it.');
  let file = uri;
  if (uri.startsWith('data:')) {
    // Browsers capture a picture as an address that holds all of it.
    const ending = mimeType === 'image/png' ? '.png' : '.pdf';
    file = `${await cacheDirectory()}${safeFileName(fileName.replace(/\.(png|pdf)$/i, ''))}${ending}`;
    await writeBytes(file, await readBytes(uri));
  } else if (!(await info(uri)).exists) {
    throw new Error('The generated file is no longer on this device. Generate it again before sharing.');
  }
  if ((await shareFile({ uri: file, mimeType, title })) === 'not_available') {
    throw new Error('File sharing is not available on this device.');
  }
}
