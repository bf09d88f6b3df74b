/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { type ChildProcess, execFile, execFileSync, spawn } from 'node:child_process';
import { chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

// A business may deploy the migrations to any PostgreSQL 15 with the hosted service's schemas. Debian's package
// puts its programs here.
const programs = '/usr/lib/postgresql/15/bin';
const whereInstalled = existsSync(programs) ? test : test.skip;
const root = join(__dirname, '..');

/** PostgreSQL refuses to run as root. */
function serverUser(): { uid?: number; gid?: number } {
  if (process.getuid?.() !== 0) return {};
  const numberOf = (option: string) => Number(execFileSync('id', [option, 'postgres']).toString());
  return { uid: numberOf('-u'), gid: numberOf('-g') };
}

const folder = mkdtempSync(join(tmpdir(), 'korvel-postgres-'));
let server: ChildProcess | undefined;

afterAll(async () => {
  if (server) {
    const ended = new Promise((resolve) => server?.once('exit', resolve));
    server.kill('SIGINT');
    await ended;
  }
  rmSync(folder, { recursive: true, force: true });
});

async function psql(...options: string[]): Promise<string> {
  const connection = ['-h', folder, '-U', 'postgres', '-qtAX', '-v', 'ON_ERROR_STOP=1'];
  const { stdout } = await promisify(execFile)(join(programs, 'psql'), [...connection, ...options]);
  return stdout.trim();
}

async function startPostgres(): Promise<void> {
  const user = serverUser();
  if (user.uid !== undefined && user.gid !== undefined) chownSync(folder, user.uid, user.gid);
  const data = join(folder, 'data');
  const options = { ...user, cwd: folder, stdio: 'ignore' } as const;
  execFileSync(
    join(programs, 'initdb'),
    ['-D', data, '-U', 'postgres', '-A', 'trust', '-E', 'UTF8'],
    options,
  );
  const settings = ['-c', 'listen_addresses=', '-c', `unix_socket_directories=${folder}`, '-c', 'fsync=off'];
  server = spawn(join(programs, 'postgres'), ['-D', data, ...settings], options);
  for (let attempt = 0; attempt < 200; attempt += 1) {
    try {
      execFileSync(join(programs, 'pg_isready'), ['-h', folder], { stdio: 'ignore' });
      return;
    } catch {
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }
  throw new Error('PostgreSQL did not start');
}

const owner = '00000000-0000-4000-8000-000000000001';
const business = '00000000-0000-4000-8000-000000000002';
const branch = '00000000-0000-4000-8000-000000000003';
const asOwner = (sql: string) =>
  psql(
    '-c',
    `set role authenticated; set request.jwt.claims = '{"role": "authenticated", "sub": "${owner}"}'; ${sql}`,
  );

/** A device's upload whose transaction stays open for a while. */
const upload = (id: string, seconds = 0) =>
  asOwner(`begin;
    insert into korvel_vertical_sync_mutations (business_id, branch_local_id, entity_type, entity_local_id, operation,
      idempotency_key) values ('${business}', '${branch}', 'menu_item', '${id}', 'upsert', '${id}');
    do $$ begin perform pg_sleep(${seconds}); end $$;
    commit;`);

whereInstalled(
  'the migrations run on a stock PostgreSQL 15, where no device reads past a change that is committed late',
  async () => {
    await startPostgres();
    await psql('-f', join(root, 'cloud', 'bootstrap', 'hosted-project.sql'));
    const migrations = join(root, 'supabase', 'migrations');
    for (const file of readdirSync(migrations).sort()) await psql('-1', '-f', join(migrations, file));
    await psql('-c', `insert into auth.users (id, email) values ('${owner}', 'ana@example.com')`);
    await asOwner(
      `select korvel_bootstrap_owner_v2('Kapihan', null, null, null, null, '${business}', '${branch}', null)`,
    );

    const slow = upload('first', 1);
    while ((await psql('-c', "select count(*) from pg_stat_activity where wait_event = 'PgSleep'")) === '0');
    await upload('second');
    const seen = await asOwner(
      `select change ->> 'localId' from jsonb_array_elements(
         business_module_pull_changes('${business}', '${branch}', 'cafe', 'food_service', 0) -> 'changes') change`,
    );
    expect(seen.split('\n')).toEqual(['first', 'second']);
    await slow;
  },
  60_000,
);
