// The phone's app without a phone: its bundles are built and compiled, and an owner lives through her first days with it.
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { stopChildren, stopOnSignals } from './lib/children.mjs';
import { bin, cacheFolder, exitPlainly, PlainError, run } from './lib/machine.mjs';

const folder = join(cacheFolder, 'phone');
const systems = ['android', 'ios'];

async function build() {
  const platforms = systems.flatMap((system) => ['--platform', system]);
  // The bundles stay plain JavaScript: build() looks for files ending in .js, and compile() hands
  // them to the compiler itself.
  const options = ['--no-bytecode', '--no-minify', '--output-dir', folder];
  const code = await run(process.execPath, [bin('expo/bin/cli'), 'export', ...platforms, ...options], {
    env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1' },
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  if (code !== 0) throw new PlainError('The phone’s app could not be built; the lines above say why.');
  // The paths come back in the order of `systems`, Android's first.
  return systems.map((system) => {
    const scripts = join(folder, '_expo', 'static', 'js', system);
    return join(scripts, readdirSync(scripts).find((name) => name.endsWith('.js')) ?? '');
  });
}

/**
 * The result lands beside the bundle, with .hbc added to its name; the bundle itself stays for the
 * journey below.
 */
async function compile(bundle) {
  const machines = { darwin: 'osx-bin/hermesc', win32: 'win64-bin/hermesc.exe' };
  const compiler = bin(`hermes-compiler/hermesc/${machines[process.platform] ?? 'linux64-bin/hermesc'}`);
  const code = await run(compiler, ['-O', '-w', '-emit-binary', '-out', `${bundle}.hbc`, bundle]);
  if (code !== 0) throw new PlainError('The phone’s engine does not take the app; the lines above say why.');
}

try {
  stopOnSignals();
  // Cleared first, so that a bundle left by an earlier run cannot be picked up in place of the new
  // one.
  rmSync(folder, { recursive: true, force: true });
  const bundles = await build();
  console.log('✓ The phone’s app is built');
  // Both compile at once, and the first to fail leads to the catch below.
  await Promise.all(bundles.map(compile));
  console.log('✓ The phone’s engine takes it');
  // The journey's exit code becomes that of this script.
  process.exitCode = await run(process.execPath, [
    bin('tsx/dist/cli.mjs'),
    'journeys/phone/run.ts',
    ...bundles,
  ]);
} catch (error) {
  await stopChildren();
  exitPlainly(error);
}
