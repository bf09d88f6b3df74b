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

/**
 * Fetches the code of a route that is about to open; null when there is nothing to wait for. A screen whose
 * code is on the page draws at once, where the router would show an empty page for a third of a second.
 */
export function loadRouteCode(route: string): Promise<void> | null {
  const file = `.${route}.tsx`;
  return here.has(file) || !ctx.keys().includes(file) ? null : load(file);
}
