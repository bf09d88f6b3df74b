// npm test: lint, types, unit and service tests, browser stories; one summary at the end.
// npm test -- <words>: only the tests and stories whose file names hold one of the words.
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { stopChildren, stopOnSignals } from './lib/children.mjs';
import {
  bin,
  cacheFolder,
  exitPlainly,
  findBrowser,
  installWhatIsMissing,
  PlainError,
  requireNode,
  requireWriteAccess,
  run,
} from './lib/machine.mjs';
import { buildWeb } from './lib/webBuild.mjs';

/**
 * With words given, lint and types are left out, and both test runners get the words.
 */
const words = process.argv.slice(2);
const rows = [];

/**
 * Runs one stage and keeps a row for the summary. An error thrown by the work becomes a failed
 * row, so the later stages and the summary still follow. The result tells the caller whether to
 * start what depends on it.
 */
async function stage(name, work) {
  const start = Date.now();
  console.log(`\n── ${name}`);
  const result = await work().catch((error) => {
    console.error(error instanceof PlainError ? error.message : error);
    return { ok: false };
  });
  const seconds = ((Date.now() - start) / 1000).toFixed(1);
  rows.push({ name, seconds, ...result });
  return result.ok;
}

/**
 * Gives back a function, so that the program starts only once stage() has printed the heading and
 * started its clock.
 */
const check = (args) => async () => ({ ok: (await run(process.execPath, args)) === 0 });

/** Runs a program that writes { passed, failed, skipped } into a file, and takes the totals from there. */
async function counted(args, report, read) {
  // Without this, a program that dies before writing its report would be credited with the totals
  // of an earlier run.
  rmSync(report, { force: true });
  const code = await run(process.execPath, args);
  // No report counts as one failure, so the summary cannot read as if nothing went wrong.
  if (!existsSync(report)) return { ok: false, passed: 0, failed: 1, skipped: 0 };
  const totals = read(JSON.parse(readFileSync(report, 'utf8')));
  return { ok: code === 0 && totals.failed === 0, ...totals };
}

try {
  requireNode();
  requireWriteAccess();
  stopOnSignals();
  await installWhatIsMissing();
  const browser = findBrowser();

  if (words.length === 0) {
    await stage('Lint', check([bin('@biomejs/biome/bin/biome'), 'check', '--error-on-warnings', '.']));
    await stage('Types', check([bin('typescript/bin/tsc'), '--noEmit']));
  }
  const jestReport = join(cacheFolder, 'jest.json');
  // A test file that cannot even start has no failed tests to count, so such files are added: 3
  // failed tests and 1 such file make 4. Words that match only stories would make Jest fail for
  // want of tests, hence --passWithNoTests.
  await stage('Unit and service tests', () =>
    counted(
      [
        bin('jest/bin/jest'),
        '--json',
        `--outputFile=${jestReport}`,
        '--silent',
        ...(words.length ? ['--passWithNoTests', ...words] : []),
      ],
      jestReport,
      (report) => ({
        passed: report.numPassedTests,
        failed: report.numFailedTests + report.numRuntimeErrorTestSuites,
        skipped: report.numPendingTests + report.numTodoTests,
      }),
    ),
  );
  const isBuilt = await stage('Web build', async () => ({ ok: Boolean(await buildWeb()) }));
  const storyReport = join(cacheFolder, 'stories.json');
  // The stories need the build. If it failed they get no row, but the build's own row already
  // fails the run.
  if (isBuilt) {
    await stage('Browser stories', () =>
      counted(
        [
          bin('tsx/dist/cli.mjs'),
          'journeys/runner.ts',
          '--browser',
          browser,
          '--report',
          storyReport,
          ...words,
        ],
        storyReport,
        (report) => report,
      ),
    );
  }

  const total = (key) => rows.reduce((sum, row) => sum + (row[key] ?? 0), 0);
  console.log('\n── Summary');
  for (const row of rows) {
    const counts = row.passed === undefined ? '' : `  ${row.passed} passed, ${row.failed} failed`;
    console.log(`${row.ok ? 'ok    ' : 'FAILED'}  ${row.name} (${row.seconds} s)${counts}`);
  }
  console.log(`\n${total('passed')} passed, ${total('failed')} failed, ${total('skipped')} skipped`);
  await stopChildren();
  // The rows decide, not the totals: a lint error adds nothing to the failed count, yet the exit
  // code is 1.
  process.exit(rows.every((row) => row.ok) ? 0 : 1);
} catch (error) {
  await stopChildren();
  exitPlainly(error);
}
