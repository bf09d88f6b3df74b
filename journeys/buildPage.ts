import { join } from 'node:path';
import { bin, PlainError, root, run } from '../scripts/lib/machine.mjs';
import { runFolder } from './runFolder';

const building = new Map<string, Promise<string>>();

async function build(name: string): Promise<string> {
  const folder = join(runFolder, name);
  const code = await run(
    process.execPath,
    [bin('expo/bin/cli'), 'export', '--platform', 'web', '--output-dir', folder],
    {
      cwd: join(root, 'journeys', name),
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1', NODE_ENV: 'production' },
    },
  );
  if (code !== 0) throw new PlainError(`The page "${name}" could not be built; the lines above say why.`);
  return folder;
}

/** A page of one folder here, built once a run with the app's own bundler. */
export function buildPage(name: string): Promise<string> {
  const folder = building.get(name) ?? build(name);
  building.set(name, folder);
  return folder;
}
