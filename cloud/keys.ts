import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** The secret behind every token of this server: made at the first start, and known to its data folder only. */
export function readSecret(folder: string | null): string {
  if (!folder) return randomBytes(32).toString('hex');
  const file = join(folder, 'token-key');
  if (existsSync(file)) return readFileSync(file, 'utf8').trim();
  const secret = randomBytes(32).toString('hex');
  mkdirSync(folder, { recursive: true });
  writeFileSync(file, secret, { mode: 0o600 });
  return secret;
}
