const PAUSE_MS = 2000;

/**
 * For parts of a screen whose code comes after the screen. Whoever opens one while the line is down waits for the line:
 * React would keep the failure until the app is opened anew.
 */
export async function laterCode<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await load();
  } catch (error) {
    // What the bundler's loader throws when a file did not arrive.
    if (!(error instanceof Error) || error.name !== 'AsyncRequireError') throw error;
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    return laterCode(load);
  }
}
