/** In milliseconds of this process: whatever else the machine does meanwhile is left out, and the first turns warm up. */
export async function fastestOf(work: () => Promise<unknown>, turns = 8): Promise<number> {
  let fastest = Number.POSITIVE_INFINITY;
  for (let turn = 0; turn < turns; turn += 1) {
    const start = process.cpuUsage();
    await work();
    const { user, system } = process.cpuUsage(start);
    fastest = Math.min(fastest, (user + system) / 1000);
  }
  return fastest;
}
