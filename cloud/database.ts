import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PGlite, Transaction } from '@electric-sql/pglite';
import { carryRows } from '@/cloud/carryRows';
import { openEngine, Template } from '@/cloud/template';
import type { Claims } from '@/cloud/tokens';

const bootstrapFolder = join(__dirname, 'bootstrap');
const migrationsFolder = join(__dirname, '..', 'supabase', 'migrations');

export interface Migration {
  version: string;
  name: string;
  sql: string;
}

function readMigrations(): Migration[] {
  return readdirSync(migrationsFolder)
    .sort()
    .map((file) => {
      const [, version = '', name = ''] = /^(\d+)_(\w+)\.sql$/.exec(file) ?? [];
      // The hosted project would pass over it without a word.
      if (!version) throw new Error(`supabase/migrations/${file}: its name is a number, "_" and words.`);
      return { version, name, sql: readFileSync(join(migrationsFolder, file), 'utf8') };
    });
}

const readBootstrap = () =>
  ['hosted-project.sql', 'local-server.sql'].map((file) => readFileSync(join(bootstrapFolder, file), 'utf8'));

/** Every parameter travels as text; the statement says what it is. */
const TEXT_OID = 25;

export type Parameter = string | null;

export interface Session {
  rows<Row>(sql: string, parameters?: readonly Parameter[]): Promise<Row[]>;
}

function sessionOf(executor: Pick<Transaction, 'query'>): Session {
  return {
    async rows<Row>(sql: string, parameters: readonly Parameter[] = []) {
      const result = await executor.query<Row>(sql, [...parameters], {
        paramTypes: parameters.map(() => TEXT_OID),
      });
      return result.rows;
    },
  };
}

function openNew(template: Template, folder: string): Promise<PGlite> {
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  return template.open(folder);
}

export class Database {
  private constructor(private readonly engine: PGlite) {}

  static async open(folder: string | null): Promise<Database> {
    const migrations = readMigrations();
    const template = migratedTemplate(migrations);
    if (!folder) return new Database(await template.open(folder));

    // A first start that was cut short leaves a folder that no start can use, and nobody's records in it.
    const finished = `${folder}.ready`;
    const earlier = `${folder}.old`;
    if (existsSync(finished)) {
      if (!existsSync(folder)) renameSync(earlier, folder);
      const engine = await openEngine(folder);
      if (await followsFrom(engine, migrations)) {
        await migrate(engine, migrations);
        return new Database(engine);
      }
      const next = `${folder}.next`;
      const anew = await openNew(template, next);
      await carryRows(engine, anew);
      await anew.close();
      await engine.close();
      rmSync(earlier, { recursive: true, force: true });
      renameSync(folder, earlier);
      renameSync(next, folder);
      console.log(
        `The tables of the cloud were built anew, with all records. ${earlier} is how it was before.`,
      );
      return new Database(await openEngine(folder));
    }
    const engine = await openNew(template, folder);
    writeFileSync(finished, '');
    return new Database(engine);
  }

  /** One transaction of the server itself, above every policy. */
  transaction<T>(work: (session: Session) => Promise<T>): Promise<T> {
    return this.engine.transaction((transaction) => work(sessionOf(transaction)));
  }

  rows<Row>(sql: string, parameters: readonly Parameter[] = []): Promise<Row[]> {
    return sessionOf(this.engine).rows<Row>(sql, parameters);
  }

  /** One transaction in the name of a caller, under the policies that bind them. */
  as<T>(
    claims: Claims,
    work: (session: Session) => Promise<T>,
    settings: Record<string, string> = {},
  ): Promise<T> {
    return this.engine.transaction(async (transaction) => {
      const session = sessionOf(transaction);
      const all = { ...settings, 'request.jwt.claims': JSON.stringify(claims), role: claims.role };
      await session.rows(
        `select ${Object.keys(all)
          .map((_, index) => `set_config($${index * 2 + 1}, $${index * 2 + 2}, true)`)
          .join(', ')}`,
        Object.entries(all).flat(),
      );
      return work(session);
    });
  }

  /** Statements without an answer, as a test or a developer types them. */
  async run(sql: string): Promise<void> {
    await this.engine.exec(sql);
  }

  async onChanges(listener: () => void): Promise<void> {
    await this.engine.listen('local_changes', listener);
  }

  close(): Promise<void> {
    return this.engine.close();
  }
}

/** False when a migration that made this database has been rewritten since: then no later one can complete it. */
async function followsFrom(engine: PGlite, migrations: Migration[]): Promise<boolean> {
  const { rows } = await engine.query<{ version: string; sql: string }>(
    'select version, statements[1] as sql from supabase_migrations.schema_migrations',
  );
  return rows.every((done) =>
    migrations.some(({ version, sql }) => version === done.version && sql === done.sql),
  );
}

async function migrate(engine: PGlite, migrations: Migration[]): Promise<void> {
  const { rows } = await engine.query<{ version: string }>(
    'select version from supabase_migrations.schema_migrations',
  );
  const done = new Set(rows.map((row) => row.version));
  for (const migration of migrations.filter(({ version }) => !done.has(version))) {
    try {
      await engine.transaction(async (transaction) => {
        await transaction.exec(migration.sql);
        await transaction.query('insert into supabase_migrations.schema_migrations values ($1, $2, $3)', [
          migration.version,
          migration.name,
          [migration.sql],
        ]);
      });
    } catch (error) {
      throw new Error(`The migration ${migration.version}_${migration.name} failed: ${describe(error)}`);
    }
  }
}

function describe(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { detail, hint, where } = error as { detail?: string; hint?: string; where?: string };
  return [error.message, detail, hint, where].filter(Boolean).join('\n');
}

/** Two steps, because the first takes the longest and a migration changes only the second. */
function migratedTemplate(migrations: Migration[]): Template {
  const bootstrap = readBootstrap();
  const project = new Template('project', bootstrap, async (folder) => {
    const engine = await openEngine(folder);
    for (const sql of bootstrap) await engine.exec(sql);
    return engine;
  });
  return new Template('migrated', [bootstrap, migrations], async (folder) => {
    const engine = await project.open(folder);
    await migrate(engine, migrations);
    return engine;
  });
}
