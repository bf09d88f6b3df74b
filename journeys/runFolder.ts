import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/**
 * A folder that this run alone reads and writes: other builds and stories that run meanwhile change nothing
 * here.
 */
export const runFolder = mkdtempSync(join(tmpdir(), 'korvel-stories-'));

process.once('exit', () => rmSync(runFolder, { recursive: true, force: true }));
