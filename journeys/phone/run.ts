// tsx journeys/phone/run.ts <bundle>: lives through the phone's days, one after the other.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { stopChildren, stopOnSignals } from '../../scripts/lib/children.mjs';
import { startCloud } from '../../scripts/lib/localCloud.mjs';
import { bin, freePort, run } from '../../scripts/lib/machine.mjs';
import { runFolder } from '../runFolder';
import { days } from './days';
import type { PhoneStart } from './phone';

const [, , bundle = ''] = process.argv;

async function main() {
  stopOnSignals();
  const { url, anonKey } = await startCloud({
    port: await freePort(),
    announcement: join(runFolder, 'cloud.json'),
  });
  let failed = 0;
  for (const [number, { name, phone }] of days.entries()) {
    const folder = join(runFolder, phone);
    mkdirSync(folder, { recursive: true });
    const settings = { supabaseUrl: url, supabaseKey: anonKey };
    const start: PhoneStart = { bundle, folder, settings };
    const live = [bin('tsx/dist/cli.mjs'), 'journeys/phone/live.ts', String(number), JSON.stringify(start)];
    const isFine = (await run(process.execPath, live)) === 0;
    if (!isFine) failed += 1;
    console.log(`${isFine ? '✓' : '✗'} ${name}`);
  }
  await stopChildren();
  process.exit(failed ? 1 : 0);
}

main().catch(async (error) => {
  console.error(error);
  await stopChildren();
  process.exit(1);
});
