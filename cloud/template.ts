import { createHash } from 'node:crypto';
import {
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { PGlite } from '@electric-sql/pglite';
import { btree_gist } from '@electric-sql/pglite/contrib/btree_gist';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';
import { isHeld } from '@/cloud/dataFolder';

const templateFolder = join(__dirname, '..', '.cache', 'cloud-templates');
const SLOWEST_MAKING_MS = 180_000;
/** A template belongs to the very engine that wrote it. */
const engineVersion = readFileSync(
  join(dirname(require.resolve('@electric-sql/pglite')), '..', 'package.json'),
  'utf8',
);

/** Opens a database that is kept in a folder, or in memory. */
export const openEngine = (folder: string | null, contents?: Blob): Promise<PGlite> =>
  PGlite.create({
    ...(folder ? { dataDir: folder } : {}),
    ...(contents ? { loadDataDir: contents } : {}),
    extensions: { btree_gist, pgcrypto },
    // A server's worth of memory takes longer to clear than a shop's records to read.
    postgresqlconf: ['shared_buffers = 16MB'],
  });

/** Node would take a second to join the pieces in which it reads a large file. */
class WholeFile extends Blob {
  constructor(private readonly path: string) {
    super();
  }

  override async arrayBuffer(): Promise<ArrayBuffer> {
    return new Uint8Array(readFileSync(this.path)).buffer;
  }
}

/** A database without records, kept as a file: making one takes seconds. */
export class Template {
  private readonly file: string;

  constructor(
    private readonly name: string,
    madeOf: readonly unknown[],
    private readonly make: (folder: string | null) => Promise<PGlite>,
  ) {
    const hash = createHash('sha256').update(JSON.stringify([engineVersion, ...madeOf]));
    this.file = join(templateFolder, `${name}-${hash.digest('hex').slice(0, 16)}.tar`);
  }

  /** When several servers start at once, one makes the template and the others wait. */
  async open(folder: string | null): Promise<PGlite> {
    mkdirSync(templateFolder, { recursive: true });
    while (!existsSync(this.file)) {
      if (this.claim()) return this.makeAndKeep(folder);
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    return this.load(folder);
  }

  private load(folder: string | null): Promise<PGlite> {
    return openEngine(folder, new WholeFile(this.file));
  }

  private get lock(): string {
    return `${this.file}.making`;
  }

  private claim(): boolean {
    const own = `${this.lock}.${process.pid}`;
    writeFileSync(own, String(process.pid));
    try {
      linkSync(own, this.lock);
      return true;
    } catch (error) {
      // A disk without links: then each makes its own.
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') return true;
      if (!isHeld(this.lock, SLOWEST_MAKING_MS)) rmSync(this.lock, { force: true });
      return false;
    } finally {
      rmSync(own);
    }
  }

  private async makeAndKeep(folder: string | null): Promise<PGlite> {
    try {
      // Another server may have finished just before this one took its turn.
      if (existsSync(this.file)) return await this.load(folder);
      const engine = await this.make(folder);
      // Otherwise every copy repeats at its start what was written since.
      await engine.exec('checkpoint');
      const contents = await engine.dumpDataDir('none');
      const own = `${this.file}.${process.pid}`;
      writeFileSync(own, Buffer.from(await contents.arrayBuffer()));
      for (const old of readdirSync(templateFolder)) {
        if (old.startsWith(this.name) && old.endsWith('.tar'))
          rmSync(join(templateFolder, old), { force: true });
      }
      renameSync(own, this.file);
      return engine;
    } finally {
      rmSync(this.lock, { force: true });
    }
  }
}
