export interface HttpRequest {
  method?: string;
  headers?: Readonly<Record<string, string>>;
  body?: string | Uint8Array<ArrayBuffer> | Blob | FormData;
  /** Counts to the last byte of the answer. */
  timeoutMs?: number;
  signal?: AbortSignal;
}

export class HttpTimeoutError extends Error {
  override name = 'HttpTimeoutError';

  constructor(readonly timeoutMs: number) {
    super(`Timeout: no answer within ${timeoutMs / 1000} seconds.`);
  }
}

const defaultTimeoutMs = 30_000;

/** Answers any response, whatever its status, with its content at hand; throws when there is none. */
export async function request(url: string, options: HttpRequest = {}): Promise<Response> {
  const { timeoutMs = defaultTimeoutMs, signal, ...rest } = options;
  const controller = new AbortController();
  const cancel = () => controller.abort();
  let timedOut = false;
  const timer = setTimeout(() => {
    timedOut = true;
    cancel();
  }, timeoutMs);
  if (signal?.aborted) cancel();
  signal?.addEventListener('abort', cancel);
  try {
    const response = await fetch(url, { ...rest, signal: controller.signal });
    // So far only the head has arrived: the body may still get stuck on its way.
    await response.clone().arrayBuffer();
    return response;
  } catch (error) {
    throw timedOut ? new HttpTimeoutError(timeoutMs) : error;
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', cancel);
  }
}
