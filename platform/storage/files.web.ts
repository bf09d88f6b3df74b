import { sha256Bytes, toHex } from '@/platform/values/crypto';
import { openObjectStore } from '@/platform/web/indexedDb';
import type { DownloadRequest, FileFacts } from './files.types';

export type { DownloadProgress, DownloadRequest, FileFacts } from './files.types';

const files = openObjectStore('korvel-files', 'files');

/** Folder addresses end with a slash: a file's address is the folder's followed by its name. */
export const cacheDirectory = async (): Promise<string> => 'file:///cache/';

export const documentDirectory = async (): Promise<string> => 'file:///documents/';

/** Answers the free room in bytes, as much as the browser lets this app have; null where it doesn't say. */
export async function freeSpace(): Promise<number | null> {
  const { quota, usage = 0 } = (await navigator.storage?.estimate().catch(() => undefined)) ?? {};
  return quota ? Math.max(0, quota - usage) : null;
}

async function readFile(uri: string): Promise<Blob> {
  // Pictures that the browser holds for the page have addresses of their own.
  if (!uri.startsWith('file:')) return (await fetch(uri)).blob();
  const found = await files.read<Blob | undefined>((store) => store.get(uri));
  if (!found) throw new Error('This file is no longer on this device.');
  return found;
}

const writeFile = (uri: string, content: Blob) =>
  files.write((store) => {
    store.put(content, uri);
  });

export const writeText = (uri: string, text: string): Promise<void> => writeFile(uri, new Blob([text]));

export const writeBytes = (uri: string, bytes: Uint8Array): Promise<void> =>
  writeFile(uri, new Blob([new Uint8Array(bytes)]));

export async function readText(uri: string): Promise<string> {
  return (await readFile(uri)).text();
}

/** Reads a file, also by the addresses that the app holds of pictures: "data:", "blob:" and the like. */
export async function readBytes(uri: string): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await (await readFile(uri)).arrayBuffer());
}

/** A file that is not there counts as removed. */
export const remove = (uri: string): Promise<void> =>
  files.write((store) => {
    store.delete(uri);
  });

export async function info(uri: string, _options: { md5?: boolean } = {}): Promise<FileFacts> {
  const file = await readFile(uri).catch(() => null);
  return { exists: file !== null, size: file?.size ?? 0 };
}

/** The hash of the file's content, in lower-case hexadecimal. */
export const sha256 = async (uri: string): Promise<string> => toHex(await sha256Bytes(await readBytes(uri)));

/** The addresses of the folder's files. */
export async function list(directoryUri: string): Promise<string[]> {
  const inside = IDBKeyRange.bound(directoryUri, `${directoryUri}\uffff`);
  const found = (await files.read((store) => store.getAllKeys(inside))) as string[];
  return found.filter((uri) => !uri.slice(directoryUri.length).includes('/'));
}

export async function download({ url, to, headers, onProgress, signal }: DownloadRequest): Promise<void> {
  const response = await fetch(url, { headers: { ...headers }, signal });
  if (!response.ok || !response.body) throw new Error(`The download failed (${response.status}).`);
  const totalBytes = Number(response.headers.get('content-length') ?? 0);
  let bytesWritten = 0;
  const counted = response.body.pipeThrough(
    new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
      transform(chunk, controller) {
        bytesWritten += chunk.byteLength;
        onProgress?.({ bytesWritten, totalBytes });
        controller.enqueue(chunk);
      },
    }),
  );
  await writeFile(to, await new Response(counted).blob());
}

/** No other app reads a page's files. */
export const contentAddress = async (_uri: string): Promise<string | null> => null;
