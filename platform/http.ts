/**
 * Sends a request through fetch with a time limit. The timer and the caller's signal both abort
 * one controller, whose signal is the one that fetch gets.
 */
export interface HttpRequest {
  method?: string;
  headers?: Readonly<Record<string, string>>;
  body?: string | Uint8Array<ArrayBuffer> | Blob | FormData;
  /** The whole request, the reading of the answer's body included. */
  timeoutMs?: number;
  signal?: AbortSignal;
}

export class HttpTimeoutError extends Error {
  override name = 'HttpTimeoutError';

  constructor(readonly timeoutMs: number) {
    super(`No answer within ${Math.round(timeoutMs / 1000)} seconds: timeout.`);
  }
}

const defaultTimeoutMs = 30_000;

/** Answers any response, whatever its status; throws when there is none. */
export async function request(url: string, options: HttpRequest = {}): Promise<Response> {
  const { timeoutMs = defaultTimeoutMs, signal, ...rest } = options;
  const controller = new AbortController();
  const cancel = () => controller.abort();
  // Either abort makes fetch reject; this tells them apart, so that only the timer's becomes an
  // HttpTimeoutError.
  let timedOut = false;
  const timer = setTimeout(() => {
    timedOut = true;
    controller.abort();
  }, timeoutMs);
  // A signal that was aborted earlier sends no further event, so listening alone would miss it.
  if (signal?.aborted) cancel();
  signal?.addEventListener('abort', cancel);
  try {
    return await fetch(url, { ...rest, signal: controller.signal });
  } catch (error) {
    throw timedOut ? new HttpTimeoutError(timeoutMs) : error;
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', cancel);
  }
}
