// Compiles the phone's bundle, which no browser story touches.
import { join } from 'node:path';
import { bin, cacheFolder, run } from './lib/machine.mjs';

const code = await run(
  process.execPath,
  [bin('expo/bin/cli'), 'export', '--platform', 'android', '--output-dir', join(cacheFolder, 'android')],
  { env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1' }, stdio: ['ignore', 'pipe', 'inherit'] },
);
console.log(code === 0 ? 'ok' : 'FAILED');
process.exit(code);
