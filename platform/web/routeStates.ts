import { getStateFromPath as workOut } from 'expo-router/build/fork/getStateFromPath';

type Arguments = Parameters<typeof workOut>;
type State = ReturnType<typeof workOut>;

let last: { path: string; options: Arguments[1]; segments: string; state: State } | undefined;

/** Copies the state, as whoever gets it may change it. */
function copy<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copy) as T;
  if (typeof value !== 'object' || !value) return value;
  return Object.fromEntries(Object.entries(value).map(([key, each]) => [key, copy(each)])) as T;
}

/**
 * Takes the library's place in the page. A start asks it three times what the page's address stands for, and each time it turns
 * all routes into patterns anew, which a slow phone waits for.
 */
export function getStateFromPath(path: string, options?: Arguments[1], segments: string[] = []): State {
  const place = segments.join('/');
  if (last?.path !== path || last.options !== options || last.segments !== place) {
    last = { path, options, segments: place, state: workOut(path, options, segments) };
  }
  return copy(last.state);
}
