import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SIGN_OF_LIFE_MS = 5000;

/**
 * The folder where a server keeps its records between starts: the database, and the key behind its tokens.
 */
export class DataFolder {
  private constructor(private readonly folder: string) {}

  static open(folder: string): DataFolder {
    mkdirSync(folder, { recursive: true });
    const lock = join(folder, 'server.pid');
    // Two servers that write the same files would destroy them.
    if (isHeld(lock, 3 * SIGN_OF_LIFE_MS)) {
      throw new Error(`Another local cloud already uses ${folder}. Stop it first.`);
    }
    writeFileSync(lock, String(process.pid));
    setInterval(() => utimesSync(lock, new Date(), new Date()), SIGN_OF_LIFE_MS).unref();
    return new DataFolder(folder);
  }

  get database(): string {
    return join(this.folder, 'database');
  }

  /** Made at the first start and never told to anybody: whoever knows it can sign in as anybody. */
  get secret(): string {
    const file = join(this.folder, 'token-key');
    if (!existsSync(file)) writeFileSync(file, randomBytes(32).toString('hex'), { mode: 0o600 });
    return readFileSync(file, 'utf8').trim();
  }

  close(): void {
    rmSync(join(this.folder, 'server.pid'), { force: true });
  }
}

/**
 * Whether the process that left its number in this file still runs. After a power cut the file is still there, and the
 * number may belong to any other program by now: an old file counts for nothing.
 */
export function isHeld(lock: string, longestMs: number): boolean {
  try {
    if (Date.now() - statSync(lock).mtimeMs > longestMs) return false;
    const processId = Number(readFileSync(lock, 'utf8'));
    return processId > 0 && process.kill(processId, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}
