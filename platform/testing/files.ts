import { createHash } from 'node:crypto';
import type { DownloadRequest, FileFacts } from '@/platform/storage/files.types';
import { onReset } from './reset';

export type { DownloadProgress, DownloadRequest, FileFacts } from '@/platform/storage/files.types';

let files = new Map<string, Uint8Array<ArrayBuffer>>();

onReset(() => {
  files = new Map();
});

export const cacheDirectory = async (): Promise<string> => 'file:///cache/';

export const documentDirectory = async (): Promise<string> => 'file:///documents/';

export const freeSpace = async (): Promise<number | null> => null;

export async function readBytes(uri: string): Promise<Uint8Array<ArrayBuffer>> {
  if (!uri.startsWith('file:')) return new Uint8Array(await (await fetch(uri)).arrayBuffer());
  const bytes = files.get(uri);
  if (!bytes) throw new Error('This file is no longer on this device.');
  return bytes.slice();
}

export async function readText(uri: string): Promise<string> {
  return new TextDecoder().decode(await readBytes(uri));
}

export async function writeBytes(uri: string, bytes: Uint8Array): Promise<void> {
  files.set(uri, new Uint8Array(bytes));
}

export const writeText = (uri: string, text: string): Promise<void> =>
  writeBytes(uri, new TextEncoder().encode(text));

export async function remove(uri: string): Promise<void> {
  files.delete(uri);
}

export async function info(uri: string, options: { md5?: boolean } = {}): Promise<FileFacts> {
  const bytes = files.get(uri);
  if (!bytes) return { exists: false, size: 0 };
  const md5 = options.md5 ? { md5: createHash('md5').update(bytes).digest('hex') } : {};
  return { exists: true, size: bytes.length, ...md5 };
}

export const sha256 = async (uri: string): Promise<string> =>
  createHash('sha256')
    .update(await readBytes(uri))
    .digest('hex');

export async function list(directoryUri: string): Promise<string[]> {
  return [...files.keys()]
    .filter((uri) => uri.startsWith(directoryUri) && !uri.slice(directoryUri.length).includes('/'))
    .sort();
}

export async function download({ url, to, headers, onProgress, signal }: DownloadRequest): Promise<void> {
  const response = await fetch(url, { headers: { ...headers }, signal });
  if (!response.ok) throw new Error(`The download failed (${response.status}).`);
  const bytes = new Uint8Array(await response.arrayBuffer());
  onProgress?.({ bytesWritten: bytes.length, totalBytes: bytes.length });
  files.set(to, bytes);
}

export const contentAddress = async (uri: string): Promise<string | null> =>
  uri.replace('file://', 'content://korvel.test');
