/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { KORVEL_ROLES } from '@/apps/korvel/offline/session/records';
import { getKorvelPermissions } from '@/apps/korvel/services/session/permissionTable';
import { fillTables, MARK } from '@/cloud/testing/fillTables';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

// These tests read the catalogue of the database: a table or a procedure is covered from the day it is added.

/** What a page without a sign-in calls. Everything else is closed to visitors. */
const PUBLIC_PROCEDURE = /^(korvel|plenbo)_public_/;

let cloud: TestCloud;
let tables: string[];

let a: Shop;
let b: Shop;

beforeAll(async () => {
  cloud = await TestCloud.start();
  b = await openShop(cloud, MARK);
  tables = await fillTables(cloud, b);
  a = await openShop(cloud, 'Shop A');
});
afterAll(() => cloud.stop());

/** Everything that the database holds of the other business, as one text. */
async function allOf(business: string): Promise<string> {
  const every = await cloud.sql<{ name: string }>(
    `select attrelid::regclass::text as name from pg_attribute a join pg_class c on c.oid = attrelid
     where attname = 'business_id' and relkind = 'r' and relnamespace in ('public'::regnamespace, 'korvel'::regnamespace)
     order by 1`,
  );
  const rows = await Promise.all(
    every.map(({ name }) =>
      cloud.sql(`select * from ${name} t where business_id::text = '${business}' order by t::text`),
    ),
  );
  return JSON.stringify(rows);
}

/** The rows that a statement reached, or 0 when the database refused it. */
async function reached(statement: string, user: string): Promise<number> {
  try {
    return (await cloud.sql(statement, user)).length;
  } catch (error) {
    expect(error).toMatchObject({ code: '42501' });
    return 0;
  }
}

test('every table has policies, and visitors have no way to any', async () => {
  const open = await cloud.sql(
    `select oid::regclass as name from pg_class where relkind = 'r'
       and relnamespace in ('public'::regnamespace, 'korvel'::regnamespace)
       and (not relrowsecurity or has_any_column_privilege('anon', oid, 'select, insert, update')
         or has_table_privilege('anon', oid, 'delete, truncate'))`,
  );
  expect(open).toEqual([]);
});

test('a PIN or a password is kept as a hash only', async () => {
  const plain = await cloud.sql(
    `select table_name, column_name from information_schema.columns
     where table_schema in ('public', 'korvel') and data_type in ('text', 'character varying', 'jsonb')
       and column_name ~ '(^|_)(pin|passcode|password|secret)(_|$)' and column_name !~ '_hash$'`,
  );
  expect(plain).toEqual([]);
});

test('a business reads and changes nothing of another', async () => {
  const before = await allOf(b.business);
  expect(before).toContain(MARK);
  for (const table of tables) {
    const rows = `public.${table} t where t::text like '%${MARK}%' or t::text like '%${b.business}%'`;
    expect([table, await reached(`select 1 from ${rows}`, b.user)]).not.toEqual([table, 0]);
    expect([table, await reached(`select 1 from ${rows}`, a.user)]).toEqual([table, 0]);
    expect([table, await reached(`delete from ${rows} returning 1`, a.user)]).toEqual([table, 0]);
    const [column] = await cloud.sql<{ attname: string }>(
      `select attname from pg_attribute where attrelid = 'public.${table}'::regclass and attnum > 0
         and has_column_privilege('authenticated', attrelid, attnum, 'update') limit 1`,
    );
    if (column) {
      const change = `update public.${table} t set "${column.attname}" = "${column.attname}" returning 1`;
      await reached(change, a.user);
    }
    const copy = `insert into public.${table} select * from jsonb_populate_recordset(null::public.${table}, '${JSON.stringify(
      await cloud.sql(`select * from ${rows}`),
    ).replaceAll("'", "''")}')`;
    await expect(cloud.sql(copy, a.user)).rejects.toMatchObject({ code: '42501' });
  }
  expect(await allOf(b.business)).toBe(before);
});

test('a branch keeps its records to itself, until the owner shows them to another', async () => {
  const branch = randomUUID();
  await cloud.sql(`insert into public.korvel_branches (id, business_id, branch_name)
    values ('${branch}', '${b.business}', 'Second')`);
  const manager = await hire(cloud, { ...b, branch }, 'branch_sales_manager');
  const withBranch = await cloud.sql<{ name: string }>(
    `select attrelid::regclass as name from pg_attribute join pg_class c on c.oid = attrelid
     where attname = 'branch_id' and relkind = 'r' and relnamespace = 'public'::regnamespace`,
  );
  const seen = async () => {
    const found = [];
    for (const { name } of withBranch) {
      if (await reached(`select 1 from ${name} where branch_id::text = '${b.branch}'`, manager.user))
        found.push(name);
    }
    return found;
  };
  expect(await seen()).toEqual([]);
  const workspaceMainVisibility = { [branch]: { [b.branch]: { bills: true, sales: false } } };
  const settings = { receiptProfile: { workspaceMainVisibility } };
  await b.device.from('korvel_businesses').update({ settings }).eq('id', b.business).throwOnError();
  expect(await seen()).toEqual(['korvel_bills']);
  expect(await reached('update public.korvel_bills set amount = 0 returning 1', manager.user)).toBe(0);
});

test('wages and settings are open to the roles that the app opens them to, and as the owner chose', async () => {
  const reach = async ({ user }: Shop) => ({
    wages: (await reached('select 1 from public.korvel_payroll_records', user)) > 0,
    settings:
      (await reached('update public.korvel_businesses set currency = currency returning 1', user)) > 0,
  });
  for (const role of KORVEL_ROLES) {
    const permissions = getKorvelPermissions(role);
    expect([role, await reach(await hire(cloud, b, role))]).toEqual([
      role,
      { wages: permissions.includes('payroll.view'), settings: permissions.includes('settings.manage') },
    ]);
  }
  const scope = { business_id: b.business, branch_id: b.branch };
  await b.device
    .from('korvel_role_permission_overrides')
    .insert([
      { ...scope, role_id: 'cashier', permissions: ['payroll.view'] },
      { ...scope, role_id: 'branch_sales_manager', permissions: ['settings.manage'] },
    ])
    .throwOnError();
  expect(await reach(await hire(cloud, b, 'cashier'))).toEqual({ wages: true, settings: false });
  expect(await reach(await hire(cloud, b, 'branch_sales_manager'))).toEqual({ wages: false, settings: true });
});

test('nobody rewrites or removes what the audit trail has told', async () => {
  const { device } = await hire(cloud, b, 'cashier');
  const row = {
    business_id: b.business,
    branch_id: b.branch,
    event_key: 'void:1',
    event_type: 'sale.voided',
  };
  const events = () => device.from('korvel_monitoring_events');
  const upload = (summary: string) =>
    events().upsert({ ...row, summary }, { onConflict: 'business_id,branch_id,event_key' });
  await upload('Voided 500').throwOnError();
  await upload('Nothing').throwOnError();
  await events().update({ event_key: 'korvel-demo:1' }).eq('event_key', 'void:1').throwOnError();
  await events().delete().like('event_key', '%:1').throwOnError();
  expect((await events().select('summary').eq('event_key', 'void:1')).data).toEqual([
    { summary: 'Voided 500' },
  ]);
});

interface Procedure {
  name: string;
  reads: boolean;
  arguments: Array<{ name: string; type: string }>;
}

/** Arguments that all speak of the other business; `word` stands for every plain text. */
const argumentsFor = (procedure: Procedure, word: string) =>
  Object.fromEntries(
    procedure.arguments.map(({ name, type }) => {
      if (name === 'p_business_id') return [name, b.business];
      if (name.endsWith('branch_id')) return [name, b.branch];
      if (name.endsWith('user_id')) return [name, b.user];
      if (type === 'uuid') return [name, randomUUID()];
      if (type === 'jsonb') {
        return [name, [{ businessId: b.business, featureKey: 'pos', payload: {}, eventId: 'x' }]];
      }
      if (type === 'text') return [name, name === 'p_after' ? '' : name.includes('email') ? MARK : word];
      return [name, type === 'date' ? '2026-01-01' : 0];
    }),
  );

test('no procedure works on another business, whoever the caller says to be', async () => {
  const procedures = await cloud.sql<Procedure>(
    `select p.proname as name, p.provolatile <> 'v' as reads, coalesce((select jsonb_agg(jsonb_build_object(
         'name', p.proargnames[n], 'type', format_type(p.proargtypes[n - 1], null)
       )) from generate_series(1, p.pronargs) n), '[]') as arguments
     from pg_proc p where p.pronamespace = 'public'::regnamespace
       and has_function_privilege('authenticated', p.oid, 'execute')`,
  );
  const before = await allOf(b.business);
  const answers = { a: '', b: '' };
  for (const word of ['cash', 'operations']) {
    for (const procedure of procedures) {
      const given = argumentsFor(procedure, word);
      const { data } = await a.device.rpc(procedure.name, given);
      answers.a += `${procedure.name}: ${JSON.stringify(data)}\n`;
      expect([procedure.name, await allOf(b.business)]).toEqual([procedure.name, before]);
      if (procedure.reads) answers.b += JSON.stringify((await b.device.rpc(procedure.name, given)).data);
    }
  }
  // The same questions do lead to the records for those whose they are.
  expect(answers.b).toContain(MARK);
  expect(answers.a).not.toContain(MARK);
});

test('visitors call only what public pages need, and no procedure is open to a planted search path', async () => {
  const open = await cloud.sql<{ name: string }>(
    `select proname as name from pg_proc where pronamespace in ('public'::regnamespace, 'korvel'::regnamespace)
       and has_function_privilege('anon', oid, 'execute')`,
  );
  expect(open.filter(({ name }) => !PUBLIC_PROCEDURE.test(name))).toEqual([]);
  const movable = await cloud.sql(
    `select oid::regprocedure as name from pg_proc
     where pronamespace in ('public'::regnamespace, 'korvel'::regnamespace)
       and not coalesce(proconfig::text like '%search_path=%', false)`,
  );
  expect(movable).toEqual([]);
});

test('a subscription hears of the own business only', async () => {
  // The memberships go last: whoever has lost theirs hears of nothing else.
  const published = await cloud.sql<{ tablename: string }>(
    `select tablename from pg_publication_tables where pubname = 'supabase_realtime'
     order by tablename = 'korvel_users'`,
  );
  const heard: Record<'a' | 'b', Set<string>> = { a: new Set(), b: new Set() };
  const subscribe = (who: 'a' | 'b') =>
    new Promise<void>((resolve, reject) => {
      const channel = (who === 'a' ? a : b).device.channel(`all-${who}`);
      for (const { tablename: table } of published) {
        const interest = {
          event: '*',
          schema: 'public',
          table,
          filter: `business_id=eq.${b.business}`,
        } as const;
        channel.on('postgres_changes', interest, ({ eventType }) => heard[who].add(`${table} ${eventType}`));
      }
      channel.subscribe((status, error) => (status === 'SUBSCRIBED' ? resolve() : reject(error ?? status)));
    });
  await Promise.all([subscribe('a'), subscribe('b')]);
  for (const { tablename: table } of published) {
    await cloud.sql(
      `update public.${table} set business_id = business_id where business_id::text = '${b.business}'`,
    );
    await cloud.sql(`delete from public.${table} where business_id::text = '${b.business}'`);
  }
  const all = published.flatMap(({ tablename }) => [`${tablename} UPDATE`, `${tablename} DELETE`]);
  const end = Date.now() + 4000;
  while (!all.every((event) => heard.b.has(event)) && Date.now() < end) {
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  expect([...heard.b]).toEqual(expect.arrayContaining(all));
  expect([...heard.a]).toEqual([]);
});
