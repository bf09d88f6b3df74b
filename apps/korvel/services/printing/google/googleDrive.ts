import { HttpTimeoutError, request } from '@/platform/cloud/http';

const API = 'https://www.googleapis.com';
const FOLDER_TYPE = 'application/vnd.google-apps.folder';
const REQUEST_MS = 25_000;

export async function driveFetch(
  token: string,
  path: string,
  options: Parameters<typeof request>[1] = {},
): Promise<Response> {
  try {
    return await request(`${API}${path}`, {
      timeoutMs: REQUEST_MS,
      ...options,
      headers: { ...options.headers, Authorization: `Bearer ${token}` },
    });
  } catch (error) {
    if (!(error instanceof HttpTimeoutError)) throw error;
    throw new Error('Google Drive is taking too long. Check the connection and try again.');
  }
}

export async function driveGet<T>(
  token: string,
  path: string,
  query: Readonly<Record<string, string>>,
): Promise<T> {
  const answer = await driveFetch(token, `/drive/v3${path}?${new URLSearchParams(query)}`);
  if (!answer.ok) throw new Error(`Drive API error ${answer.status}: ${await answer.text()}`);
  return answer.json() as Promise<T>;
}

/** Puts a text in quotes as the drive's own searches write it. */
export const quoted = (text: string): string => `'${text.replace(/[\\']/g, '\\$&')}'`;

/** The first folder of that name, wherever its owner has moved it; else a new one. */
export async function driveFolder(token: string, name: string, parent?: string): Promise<string> {
  const within = parent ? ` and ${quoted(parent)} in parents` : '';
  const { files = [] } = await driveGet<{ files?: Array<{ id: string }> }>(token, '/files', {
    q: `name=${quoted(name)} and mimeType='${FOLDER_TYPE}' and trashed=false${within}`,
    fields: 'files(id)',
  });
  if (files[0]) return files[0].id;
  const answer = await driveFetch(token, '/drive/v3/files', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ name, mimeType: FOLDER_TYPE, ...(parent && { parents: [parent] }) }),
  });
  if (!answer.ok) throw new Error(`Could not create a folder in Google Drive (${answer.status}).`);
  return ((await answer.json()) as { id: string }).id;
}
