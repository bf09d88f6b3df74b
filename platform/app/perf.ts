import { buildSettings } from '@/platform/cloud/buildSettings';

export type PerfFields = Readonly<Record<string, unknown>>;

const enabled = buildSettings.perfLog;

function write(name: string, fields: PerfFields | undefined) {
  const given = Object.entries(fields ?? {}).filter(([, value]) => value !== undefined && value !== null);
  // biome-ignore lint/suspicious/noConsole: the console is where a build with the marks on is read
  console.info('[KorvelPerf]', name, ...(given.length > 0 ? [Object.fromEntries(given)] : []));
}

function now(): number {
  return globalThis.performance?.now?.() ?? Date.now();
}

export function markPerf(name: string, fields?: PerfFields): void {
  if (enabled) write(name, fields);
}

/** Answers the duration in milliseconds when stopped; 0 in a build without the marks. */
export function startPerf(name: string, fields?: PerfFields): (endFields?: PerfFields) => number {
  const startedAt = now();
  if (enabled) write(`${name}:start`, fields);
  return (endFields) => {
    if (!enabled) return 0;
    const durationMs = Math.round(now() - startedAt);
    write(`${name}:end`, { ...fields, ...endFields, durationMs });
    return durationMs;
  };
}

export async function measurePerf<T>(name: string, work: () => Promise<T>, fields?: PerfFields): Promise<T> {
  const stop = startPerf(name, fields);
  try {
    const result = await work();
    stop({ ok: true });
    return result;
  } catch (error) {
    stop({ ok: false, error: error instanceof Error ? error.name : 'unknown' });
    throw error;
  }
}
