import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SIGN_OF_LIFE_MS = 5000;

/** Where a server keeps its records between starts: the database, and the key behind its tokens. */
export class DataFolder {
  private constructor(private readonly folder: string) {}

  static open(folder: string): DataFolder {
    mkdirSync(folder, { recursive: true });
    const lock = join(folder, 'server.pid');
    // Two servers that write the same files would destroy them.
    if (existsSync(lock) && isHeld(lock)) {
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

/** After a power cut the file is still there, and its number may belong to any other program by now. */
function isHeld(lock: string): boolean {
  const processId = Number(readFileSync(lock, 'utf8'));
  if (!processId || Date.now() - statSync(lock).mtimeMs > 3 * SIGN_OF_LIFE_MS) return false;
  try {
    process.kill(processId, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}
