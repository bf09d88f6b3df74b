// npm run bench: what our own layers cost, as ratios to the bare thing in the same run.
import { bin, exitPlainly, findBrowser, installWhatIsMissing, requireNode, run } from './lib/machine.mjs';

try {
  requireNode();
  await installWhatIsMissing();
  const args = [bin('tsx/dist/cli.mjs'), '--tsconfig', 'scripts/bench/tsconfig.json', 'scripts/bench/all.ts'];
  process.exit(await run(process.execPath, [...args, findBrowser(), ...process.argv.slice(2)]));
} catch (error) {
  exitPlainly(error);
}
