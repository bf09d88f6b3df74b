const resets = new Set<() => void>();

/** Every twin tells here how it becomes as new. */
export function onReset(reset: () => void): void {
  resets.add(reset);
}

/**
 * Makes the test's device a new one: empty stores, online, nothing shown. Who listens goes on listening, as modules
 * of the app do for their whole life. Runs by itself before each test.
 */
export function resetTestPlatform(): void {
  for (const reset of resets) reset();
}
