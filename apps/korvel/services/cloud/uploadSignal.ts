const listeners = new Set<(reason: string) => void>();

/** Says that local work waits for upload. */
export function requestOperationalSync(reason: string): void {
  for (const listener of [...listeners]) {
    try {
      listener(reason);
    } catch {
      // The work stays queued; the next trigger finds it.
    }
  }
}

export function subscribeOperationalSync(listener: (reason: string) => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

let paused = false;

/** Nothing goes up while a branch is being reset, whoever asks for it. */
export function pauseUploads(isPaused: boolean): void {
  paused = isPaused;
}

export const areUploadsPaused = (): boolean => paused;
