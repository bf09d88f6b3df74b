const QUIET_MS = 15_000;
let usedAt = 0;

/** Called when somebody saves or searches: work that only tidies up the file waits for a pause. */
export function noteUse(): void {
  usedAt = Date.now();
}

export const isQuiet = (): boolean => Math.abs(Date.now() - usedAt) >= QUIET_MS;

/** Waits until nobody has used the file for a while. */
export async function quiet(): Promise<void> {
  do await new Promise((resolve) => setTimeout(resolve, QUIET_MS));
  while (!isQuiet());
}
