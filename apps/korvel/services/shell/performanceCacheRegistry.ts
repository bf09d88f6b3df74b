const releases = new Map<string, () => unknown>();

/** Memory that can be filled again from the device's stores, given back when the app leaves the screen. */
export const performanceCacheRegistry = {
  register(name: string, release: () => unknown): () => void {
    releases.set(name, release);
    return () => {
      if (releases.get(name) === release) releases.delete(name);
    };
  },

  async releaseAll(): Promise<void> {
    await Promise.allSettled([...releases.values()].map(async (release) => release()));
  },
};
