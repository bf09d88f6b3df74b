const FIRST_WAIT_MS = 1000;
const LONGEST_WAIT_MS = 60_000;

/**
 * Lets strangers who say nothing but wrong things wait longer each time, by the address from which they
 * speak.
 */
export function createStrangers({ now }: { now(): number }) {
  const refused = new Map<string, { until: number; waitMs: number }>();
  return {
    mayTry: (address: string): boolean => (refused.get(address)?.until ?? 0) <= now(),
    refuse(address: string): void {
      const waitMs = Math.min(LONGEST_WAIT_MS, (refused.get(address)?.waitMs ?? FIRST_WAIT_MS / 2) * 2);
      refused.set(address, { until: now() + waitMs, waitMs });
    },
    forgive: (address: string): void => void refused.delete(address),
  };
}
