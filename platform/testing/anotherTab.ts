/** What all tabs of a browser have in common. */
const SHARED = [
  '@/platform/storage/keyValueStore',
  '@/platform/storage/secureStore',
  '@/platform/storage/sqlite',
];

/** Loads modules as another tab of the same browser does: with a memory of their own, over the same stores. */
export function openInAnotherTab<T>(load: () => T): T {
  const stores = SHARED.map((name) => [name, jest.requireActual(name)] as const);
  let loaded: { modules: T } | undefined;
  jest.isolateModules(() => {
    for (const [name, store] of stores) jest.doMock(name, () => store);
    loaded = { modules: load() };
  });
  for (const name of SHARED) jest.dontMock(name);
  if (!loaded) throw new Error('The other tab did not open.');
  return loaded.modules;
}
