import { type ComponentType, lazy } from 'react';

const PAUSE_MS = 2000;

async function loadAgain<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await load();
  } catch (error) {
    // The bundler's loader throws this error when a file of code did not arrive.
    if (!(error instanceof Error) || error.name !== 'AsyncRequireError') throw error;
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    return loadAgain(load);
  }
}

const waiting = new WeakMap<() => Promise<unknown>, Promise<unknown>>();

/**
 * Loads parts of a screen whose code comes after the screen. Whoever opens one while the line is down waits
 * for the line: React would keep the failure until the app is opened anew. All who ask by the same function wait together: parts
 * ask for each other at each attempt, and a till without a network soon asked twenty times a second.
 */
export function laterCode<T>(load: () => Promise<T>): Promise<T> {
  const asked = waiting.get(load) as Promise<T> | undefined;
  if (asked) return asked;
  const coming = loadAgain(load).finally(() => waiting.delete(load));
  waiting.set(load, coming);
  return coming;
}

type Part<Props> = { default: ComponentType<Props> };

/**
 * A part of a screen whose code comes later. Once that is there it is drawn at once: React waits for any promise, also for one
 * that is kept, and the keys that are pressed meanwhile go nowhere.
 */
export function laterPart<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  let loaded: Part<Props> | undefined;
  const get = async () => {
    loaded = { default: await laterCode(load) };
    return loaded;
  };
  // biome-ignore lint/suspicious/noThenProperty: it answers without the wait that a promise means.
  const kept = { then: (use: (part?: Part<Props>) => void) => use(loaded) };
  return { load: get, Part: lazy(() => (loaded ? (kept as unknown as Promise<Part<Props>>) : get())) };
}
