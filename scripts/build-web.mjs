// Writes the browser's app for any web server into dist, with the list of files that it keeps for days without a network.
import { cpSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { exitPlainly, installWhatIsMissing, requireNode, root } from './lib/machine.mjs';

try {
  requireNode();
  await installWhatIsMissing();
  const { buildWeb } = await import('./lib/webBuild.mjs');
  const built = await buildWeb({ quiet: false });
  const dist = join(root, 'dist');
  rmSync(dist, { recursive: true, force: true });
  cpSync(built, dist, { recursive: true, filter: (path) => !path.endsWith('.fingerprint') });
  console.log('dist');
  process.exit(0);
} catch (error) {
  exitPlainly(error);
}
