import type { IncomingMessage, ServerResponse } from 'node:http';
import { gzipSync } from 'node:zlib';

export interface Answer {
  status: number;
  headers?: Record<string, string>;
  body?: string | Buffer;
}

/** A refusal, worded the way the hosted service words it. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    readonly body: Record<string, unknown>,
  ) {
    super(String(body.message ?? body.msg ?? body.error ?? status));
  }
}

export const json = (status: number, value: unknown, headers: Record<string, string> = {}): Answer => ({
  status,
  headers: { 'content-type': 'application/json; charset=utf-8', ...headers },
  body: JSON.stringify(value),
});

export const page = (status: number, html: string): Answer => ({
  status,
  headers: { 'content-type': 'text/html; charset=utf-8' },
  body: html,
});

export const redirect = (location: string): Answer => ({ status: 302, headers: { location } });

export const escapeHtml = (text: string) =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

export interface Request {
  method: string;
  path: string;
  query: URLSearchParams;
  /** The query as the client wrote it: repeated names and their order count. */
  url: URL;
  headers: IncomingMessage['headers'];
  body: Buffer;
}

const LARGEST_BODY = 60 * 1024 * 1024;

export async function readRequest(incoming: IncomingMessage, origin: string): Promise<Request> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of incoming) {
    size += chunk.length;
    if (size > LARGEST_BODY) throw new HttpError(413, { message: 'Payload too large' });
    chunks.push(chunk);
  }
  const url = new URL(incoming.url ?? '/', origin);
  return {
    method: incoming.method ?? 'GET',
    path: url.pathname,
    query: url.searchParams,
    url,
    headers: incoming.headers,
    body: Buffer.concat(chunks),
  };
}

export function readJson(request: Request): Record<string, unknown> {
  if (request.body.length === 0) return {};
  try {
    const value: unknown = JSON.parse(request.body.toString());
    if (typeof value === 'object' && value !== null) return value as Record<string, unknown>;
  } catch {
    // Answered below.
  }
  throw new HttpError(400, {
    code: 'bad_json',
    message: 'Could not parse request body as JSON',
    msg: 'Could not parse request body as JSON',
  });
}

export const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

const openToAllPages = (request?: IncomingMessage) => ({
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET,HEAD,POST,PUT,PATCH,DELETE,OPTIONS',
  'access-control-allow-headers': request?.headers['access-control-request-headers'] ?? '*',
  'access-control-expose-headers':
    'content-range,content-location,preference-applied,x-total-count,x-supabase-api-version',
  'access-control-max-age': '3600',
});

const PACKED_FROM = 4096;

export function send(response: ServerResponse, answer: Answer, request?: IncomingMessage): void {
  // The mail page is for a person's eyes: another page of the browser must not read the codes on it.
  const type = answer.headers?.['content-type'];
  const isPage = type?.startsWith('text/html');
  const headers = { ...(isPage ? {} : openToAllPages(request)), ...answer.headers };
  // A new device pulls tens of thousands of records, which all look alike.
  const isPacked =
    type?.startsWith('application/json') &&
    (answer.body?.length ?? 0) > PACKED_FROM &&
    /\bgzip\b/.test(String(request?.headers['accept-encoding'] ?? ''));
  const body = isPacked ? gzipSync(answer.body ?? '', { level: 1 }) : answer.body;
  response.writeHead(answer.status, { ...headers, ...(isPacked && { 'content-encoding': 'gzip' }) });
  response.end(request?.method === 'HEAD' ? undefined : body);
}
