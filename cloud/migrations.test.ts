/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const folder = join(__dirname, '..', 'supabase', 'migrations');
const now = new Date().toISOString().replace(/\D/g, '').slice(0, 14);

test.each(readdirSync(folder))('%s runs after what it builds on, and says all that it changes', (file) => {
  // A file of a day yet to come runs after the next one that somebody writes.
  expect(file.slice(0, 14) <= now).toBe(true);
  // A function that is rewritten as text stands nowhere as it runs.
  expect(readFileSync(join(folder, file), 'utf8')).not.toContain('pg_get_functiondef');
});
