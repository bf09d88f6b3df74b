import { ctx } from 'expo-router/_ctx';

const here = new Set<string>();

async function load(file: string): Promise<void> {
  try {
    await ctx(file);
    here.add(file);
  } catch {
    // The route fails on its own page, which can say so and offer another try.
  }
}

function isMissing(file: string): boolean {
  return ctx.keys().includes(file) && !here.has(file);
}

/**
 * Fetches the code of a route that is about to open; null when there is nothing to wait for. A screen whose
 * code is on the page draws at once, where the router would show an empty page for a third of a second.
 */
export function loadRouteCode(address: string): Promise<void> | null {
  const [route] = address.split(/[?#]/, 1);
  const file = [`.${route}.tsx`, `.${route}/index.tsx`].find(isMissing);
  return file ? load(file) : null;
}

/** The same for the first route, with the layouts around it. */
export async function loadFirstRouteCode(path: string): Promise<void> {
  const folders = path.split('/').filter(Boolean);
  const places = ['.', ...folders.map((_, depth) => `./${folders.slice(0, depth + 1).join('/')}`)];
  const last = places.at(-1);
  // The layouts are on the page already and run at once: what has to be fetched is asked for before them.
  const files = [`${last}.tsx`, `${last}/index.tsx`, ...places.map((place) => `${place}/_layout.tsx`)];
  await Promise.all(files.filter(isMissing).map(load));
}
