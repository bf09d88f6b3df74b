const PATIENCE_MS = 5000;

/**
 * Which of these never stay below so many milliseconds, and what they took. Only this process counts, and each may try
 * for a while: code that is still being compiled or a busy machine cannot hide that work is little, and no number of
 * turns makes a walk through everything quick.
 */
export async function slowOf(
  asked: Record<string, () => Promise<unknown>>,
  limitMs: number,
): Promise<Record<string, number>> {
  const slow: Record<string, number> = {};
  for (const [name, ask] of Object.entries(asked)) {
    let fastest = Number.POSITIVE_INFINITY;
    for (const begun = Date.now(); fastest >= limitMs && Date.now() - begun < PATIENCE_MS; ) {
      const start = process.cpuUsage();
      await ask();
      const { user, system } = process.cpuUsage(start);
      fastest = Math.min(fastest, (user + system) / 1000);
    }
    if (fastest >= limitMs) slow[name] = fastest;
  }
  return slow;
}
