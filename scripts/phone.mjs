// The phone's app without a phone: its bundle is built and compiled, and an owner lives through her first days with it.
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { stopChildren, stopOnSignals } from './lib/children.mjs';
import { bin, cacheFolder, exitPlainly, PlainError, run } from './lib/machine.mjs';

const folder = join(cacheFolder, 'android');

async function build() {
  const code = await run(
    process.execPath,
    [
      bin('expo/bin/cli'),
      'export',
      '--platform',
      'android',
      '--no-bytecode',
      '--no-minify',
      '--output-dir',
      folder,
    ],
    { env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1' }, stdio: ['ignore', 'ignore', 'inherit'] },
  );
  if (code !== 0) throw new PlainError('The phone’s bundle could not be built; the lines above say why.');
  const scripts = join(folder, '_expo', 'static', 'js', 'android');
  return join(scripts, readdirSync(scripts).find((name) => name.endsWith('.js')) ?? '');
}

async function compile(bundle) {
  const platform = { darwin: 'osx-bin/hermesc', win32: 'win64-bin/hermesc.exe' }[process.platform];
  const compiler = bin(`hermes-compiler/hermesc/${platform ?? 'linux64-bin/hermesc'}`);
  const code = await run(compiler, ['-O', '-w', '-emit-binary', '-out', `${bundle}.hbc`, bundle]);
  if (code !== 0)
    throw new PlainError('The phone’s engine does not compile the bundle; the lines above say why.');
}

try {
  stopOnSignals();
  rmSync(folder, { recursive: true, force: true });
  const bundle = await build();
  console.log('✓ The phone’s bundle is built');
  await compile(bundle);
  console.log('✓ The phone’s engine compiles it');
  process.exitCode = await run(process.execPath, [bin('tsx/dist/cli.mjs'), 'journeys/phone/run.ts', bundle]);
} catch (error) {
  await stopChildren();
  exitPlainly(error);
}
