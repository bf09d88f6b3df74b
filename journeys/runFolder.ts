import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** What this run alone reads and writes: whoever builds the app meanwhile, or runs stories too, changes nothing here. */
export const runFolder = mkdtempSync(join(tmpdir(), 'korvel-stories-'));

process.once('exit', () => rmSync(runFolder, { recursive: true, force: true }));
