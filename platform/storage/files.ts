import { CryptoDigestAlgorithm, digest } from 'expo-crypto';
import { Directory, File, FileMode, Paths } from 'expo-file-system';
import { fromLastingAddress } from '@/platform/cloud/lastingAddress';
import { toHex } from '@/platform/values/digests';
import type { DownloadRequest, FileFacts } from './files.types';

export type { DownloadProgress, DownloadRequest, FileFacts } from './files.types';

/** Folder addresses end with a slash: a file's address is the folder's followed by its name. */
export async function cacheDirectory(): Promise<string> {
  return `${Paths.cache.uri.replace(/\/+$/, '')}/`;
}

export async function documentDirectory(): Promise<string> {
  return `${Paths.document.uri.replace(/\/+$/, '')}/`;
}

/** Answers the free room in bytes; null where nobody can say. */
export async function freeSpace(): Promise<number | null> {
  const free = Paths.availableDiskSpace;
  return Number.isFinite(free) && free > 0 ? free : null;
}

function fileForWriting(uri: string): File {
  const file = new File(uri);
  file.create({ intermediates: true, overwrite: true });
  return file;
}

export async function writeText(uri: string, text: string): Promise<void> {
  fileForWriting(uri).write(text);
}

export async function writeBytes(uri: string, bytes: Uint8Array): Promise<void> {
  fileForWriting(uri).write(bytes);
}

export async function readText(uri: string): Promise<string> {
  return new File(uri).text();
}

/** Reads a file, also by the addresses that the app holds of pictures: "data:", "content:" and the like. */
export async function readBytes(address: string): Promise<Uint8Array<ArrayBuffer>> {
  const uri = fromLastingAddress(address);
  if (uri.startsWith('file:')) return new File(uri).bytes();
  const [, text] = /^data:[^,]*;base64,(.*)$/is.exec(uri) ?? [];
  // Android fetches no such address.
  if (text !== undefined) return Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
  return new Uint8Array(await (await fetch(uri)).arrayBuffer());
}

/** A file that is not there counts as removed. */
export async function remove(uri: string): Promise<void> {
  const file = new File(fromLastingAddress(uri));
  if (file.exists) file.delete();
}

export async function info(uri: string, options: { md5?: boolean } = {}): Promise<FileFacts> {
  const { exists, size, md5 } = new File(uri).info({ md5: options.md5 });
  return { exists, size: size ?? 0, ...(md5 ? { md5: md5.toLowerCase() } : {}) };
}

const sliceBytes = 1024 * 1024;

/**
 * The hash of the file's content, in lower-case hexadecimal. The file is read in slices: the device keeps in
 * memory what the app reads at once, and an app's package would fill that.
 */
export async function sha256(uri: string): Promise<string> {
  const handle = new File(uri).open(FileMode.ReadOnly);
  try {
    const content = new Uint8Array(handle.size ?? 0);
    for (let offset = 0; offset < content.length; offset += sliceBytes) {
      content.set(handle.readBytes(Math.min(sliceBytes, content.length - offset)), offset);
    }
    return toHex(new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, content)));
  } finally {
    handle.close();
  }
}

/** The addresses of the folder's files. */
export async function list(directoryUri: string): Promise<string[]> {
  const directory = new Directory(directoryUri);
  return directory.exists
    ? directory.list().flatMap((entry) => (entry instanceof File ? [entry.uri] : []))
    : [];
}

export async function download({ url, to, headers, onProgress, signal }: DownloadRequest): Promise<void> {
  await File.downloadFileAsync(url, new File(to), {
    headers: { ...headers },
    idempotent: true,
    signal,
    onProgress:
      onProgress &&
      (({ bytesWritten, totalBytes }) => onProgress({ bytesWritten, totalBytes: Math.max(0, totalBytes) })),
  });
}

/** The address under which another app may read the file; null where the platform has none. */
export async function contentAddress(uri: string): Promise<string | null> {
  return new File(uri).contentUri || null;
}
