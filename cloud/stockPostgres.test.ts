/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { type ChildProcess, execFile, execFileSync, spawn } from 'node:child_process';
import { chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

// A business may deploy the migrations to any PostgreSQL 15 with the hosted service's schemas. Debian's package
// puts its programs here.
const programs = '/usr/lib/postgresql/15/bin';
const isInstalled = existsSync(programs);
const onPostgres = isInstalled ? describe : describe.skip;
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

/** Runs each statement in a transaction of its own, over one connection. */
const as = (user: string, ...statements: string[]) =>
  psql(
    ...[
      'set role authenticated',
      `set request.jwt.claims = '{"role": "authenticated", "sub": "${user}"}'`,
      ...statements,
    ].flatMap((statement) => ['-c', statement]),
  );
const asOwner = (...statements: string[]) => as(owner, ...statements);

/** What a device does in one transaction, which stays open while there is a table of that name. */
const whileThere = (table: string, statement: string) => `begin;
  ${statement};
  do $$ begin while exists (select from pg_class where relname = '${table}') loop perform pg_sleep(0.02); end loop; end $$;
  commit;`;

const upload = (name: string) =>
  asOwner(
    whileThere(
      name,
      `insert into korvel_categories (id, business_id, name) values (gen_random_uuid(), '${business}', '${name}')`,
    ),
  );

/** Whether some transaction is held open by then. */
const isHeld = async () => {
  while ((await psql('-c', "select count(*) from pg_stat_activity where wait_event = 'PgSleep'")) === '0');
};

onPostgres(`a stock PostgreSQL 15${isInstalled ? '' : ', which is not installed here'}`, () => {
  beforeAll(async () => {
    await startPostgres();
    await psql('-f', join(root, 'cloud', 'bootstrap', 'hosted-project.sql'));
    const migrations = join(root, 'supabase', 'migrations');
    for (const file of readdirSync(migrations).sort()) await psql('-1', '-f', join(migrations, file));
    await psql('-c', `insert into auth.users (id, email) values ('${owner}', 'ana@example.com')`);
    await asOwner(
      `select korvel_bootstrap_owner_v2('Kapihan', null, null, null, null, '${business}', '${branch}', null)`,
    );
  });

  test('no device reads past a change that is committed late', async () => {
    const pull = async (after: number) => {
      const page = await asOwner(
        `select business_module_pull_changes('${business}', '${branch}', 'cafe', 'catalog', ${after})`,
      );
      const { changes, nextCursor } = JSON.parse(page);
      return { seen: changes.map(({ record }: { record: { name: string } }) => record.name), nextCursor };
    };
    await psql('-c', 'create table slow ()');
    const slow = upload('slow');
    await isHeld();
    await upload('quick');
    const first = await pull(0);
    await psql('-c', 'drop table slow');
    await slow;
    const second = await pull(first.nextCursor);
    expect([first.seen, second.seen]).toEqual([['quick'], ['slow']]);
  });

  test('nobody waits for each other who changes the same records in another order', async () => {
    const settings = `update korvel_businesses set settings = '{}' where id = '${business}'`;
    const names = ['cafe', 'resto'].map(
      (vertical) => `select korvel_update_business_public_identity('${business}', 'Kapihan', '${vertical}')`,
    );
    const devices = [[settings], names, [settings], names];
    await Promise.all(
      devices.map((statements) => asOwner(...Array.from({ length: 20 }, () => statements).flat())),
    );
    expect(await psql('-c', "select deadlocks from pg_stat_database where datname = 'postgres'")).toBe('0');
  });

  test('devices that send the same records at once, in any order, all succeed', async () => {
    const ids = Array.from({ length: 40 }, (_, place) => `00000000-0000-4000-8000-${100000000000 + place}`);
    const send = (order: string[], amount: number) => {
      const records = order.map((id) => ({ id, changes: { branch_id: branch, name: 'Rent', amount } }));
      return asOwner(
        `select korvel_write_records('${business}', 'korvel_bills', '${JSON.stringify(records)}')`,
      );
    };
    const mixed = [...ids].sort((one, other) => Number(one.slice(-1)) - Number(other.slice(-1)));
    await Promise.all([ids, mixed, ids.toReversed(), mixed.toReversed()].map(send));
    expect(await psql('-c', 'select count(*), count(distinct amount) from korvel_bills')).toBe('40|1');
  });

  test('what is sent again while it is under way is stored once, also by somebody who may add it and not read it', async () => {
    const cashier = '00000000-0000-4000-8000-000000000004';
    const place = `'${business}', '${branch}', 'cashier'`;
    await psql(
      ...[
        `insert into auth.users (id, email) values ('${cashier}', 'lia@example.com')`,
        `insert into korvel_users (business_id, branch_id, role_id, auth_user_id) values (${place}, '${cashier}')`,
        `insert into korvel_role_permission_overrides (business_id, branch_id, role_id, permissions)
           values (${place}, '{payroll.create}')`,
        'create table cut ()',
      ].flatMap((statement) => ['-c', statement]),
    );
    const changes = { branch_id: branch, record: {}, updated_at: '2026-12-01T00:00:00Z' };
    const files = [1, 2, 3].map((number) => ({
      id: `00000000-0000-4000-8000-00000000010${number}`,
      written_at: 'once',
      changes,
    }));
    const send = (sent: typeof files) =>
      `select korvel_write_records('${business}', 'korvel_personnel_files', '${JSON.stringify(sent)}')`;
    const first = as(cashier, whileThere('cut', send(files.slice(0, 2))));
    await isHeld();
    const again = as(cashier, send(files.slice(1)));
    const isWaiting = "select count(*) from pg_stat_activity where wait_event_type = 'Lock'";
    while ((await psql('-c', isWaiting)) === '0');
    await psql('-c', 'drop table cut');
    await Promise.all([first, again]);
    expect(await psql('-c', 'select count(*) from korvel_personnel_files')).toBe('3');
  });

  test('of a thousand bookings at once for the same hours, each hour goes to one, and nobody is broken off', async () => {
    const doctors = [1, 2].map((place) => `00000000-0000-4000-8000-90000000000${place}`);
    const booking = (desk: number, turn: number) => {
      const hour = 8 + ((desk * 7 + turn) % 9);
      const span = { from: `2026-03-02T${hour}:00`, to: `2026-03-02T${hour}:40` };
      // Each desk books both doctors, one desk in another order than the next.
      const times = (desk % 2 ? doctors : doctors.toReversed()).map((taken) => ({ taken, ...span }));
      const id = `00000000-0000-4000-8000-${700000000000 + desk * 100 + turn}`;
      const change = {
        id: `c${desk}-${turn}`,
        seq: 1,
        at: '',
        deviceId: 'd',
        far: 0,
        set: { stage: 'scheduled', times },
      };
      const lists = {
        lines: [],
        sends: [],
        payments: [],
        releases: [],
        turns: [],
        receipts: [],
        changes: [change],
      };
      const record = { kind: 'clinic', number: '1', createdAt: '2026-01-01T00:00:00Z', ...lists };
      const records = JSON.stringify([{ id, changes: { branch_id: branch, record } }]);
      return `do $$ begin perform korvel_book('${business}', '${records}');
        exception when exclusion_violation then null; end $$`;
    };
    const turns = Array.from({ length: 20 }, (_, turn) => turn);
    await Promise.all(
      Array.from({ length: 50 }, (_, desk) => asOwner(...turns.map((turn) => booking(desk, turn)))),
    );
    const taken =
      'select count(*), count(distinct (taken, span)), count(distinct order_id) from korvel.taken_times';
    expect(await psql('-c', taken)).toBe('18|18|9');
    expect(await psql('-c', 'select count(*) from korvel_orders')).toBe('9');
    expect(await psql('-c', "select deadlocks from pg_stat_database where datname = 'postgres'")).toBe('0');
  });
});
