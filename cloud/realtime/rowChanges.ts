import type { Database } from '@/cloud/database';
import { quote } from '@/cloud/rest/statement';
import type { Claims } from '@/cloud/tokens';

type Row = Record<string, unknown>;

export interface RowChange {
  table: string;
  type: 'INSERT' | 'UPDATE' | 'DELETE';
  record: Row | null;
  oldRecord: Row | null;
  committedAt: string;
}

export interface PublishedTable {
  name: string;
  primaryKey: string[];
  columns: Array<{ name: string; type: string }>;
}

const PUBLISHED = `
select c.relname as name,
  (select jsonb_agg(a.attname order by k.position) from pg_constraint p
    cross join unnest(p.conkey) with ordinality k(number, position)
    join pg_attribute a on a.attrelid = c.oid and a.attnum = k.number
    where p.conrelid = c.oid and p.contype = 'p') as "primaryKey",
  (select jsonb_agg(jsonb_build_object('name', a.attname, 'type', t.typname) order by a.attnum)
    from pg_attribute a join pg_type t on t.oid = a.atttypid
    where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
      and has_column_privilege('authenticated', c.oid, a.attnum, 'select')) as columns
from pg_publication_tables p join pg_class c on c.relname = p.tablename and c.relnamespace = 'public'::regnamespace
where p.pubname = 'supabase_realtime' and p.schemaname = 'public'`;

/** Watches every table that the migrations publish. */
export async function watchPublishedTables(database: Database): Promise<Map<string, PublishedTable>> {
  const tables = await database.rows<PublishedTable>(PUBLISHED);
  for (const { name } of tables) {
    await database.run(`create or replace trigger local_capture_change after insert or update or delete
      on public.${quote(name)} for each row execute function local.capture_change()`);
  }
  return new Map(tables.map((table) => [table.name, table]));
}

/** Takes the changes that were committed since the last call. */
export async function takeChanges(database: Database): Promise<RowChange[]> {
  return database.rows<RowChange>(
    `with taken as (delete from local.changes returning *)
     select table_name as table, operation as type, record, old_record as "oldRecord",
       to_jsonb(committed_at) #>> '{}' as "committedAt"
     from taken order by id`,
  );
}

/** Whether the policies let this caller read the row. A deleted row is held against them as it was. */
export async function mayRead(
  database: Database,
  table: PublishedTable,
  change: RowChange,
  claims: Claims,
): Promise<boolean> {
  const row = change.record ?? change.oldRecord ?? {};
  const name = `public.${quote(table.name)}`;
  try {
    if (change.record) {
      const key = table.primaryKey
        .map((column) => `t.${quote(column)} = given.${quote(column)}`)
        .join(' and ');
      return await database.as(claims, async (session) => {
        const found = await session.rows(
          `select 1 from ${name} as t, jsonb_populate_record(null::${name}, $1::jsonb) as given where ${key}`,
          [JSON.stringify(row)],
        );
        return found.length > 0;
      });
    }
    const [policies] = await database.rows<{ rule: string | null }>(
      `select '(' || string_agg(rule, ' or ') filter (where polpermissive) || ')'
         || coalesce(' and ' || string_agg(rule, ' and ') filter (where not polpermissive), '') as rule
       from (select polpermissive, '(' || pg_get_expr(polqual, polrelid) || ')' as rule from pg_policy
         where polrelid = $1::text::regclass and polcmd in ('r', '*')
           and (polroles = '{0}' or $2::text::regrole = any(polroles))) policies`,
      [name, claims.role],
    );
    if (!policies?.rule) return false;
    return await database.as(claims, async (session) => {
      const found = await session.rows(
        `select 1 from jsonb_populate_record(null::${name}, $1::jsonb) as ${quote(table.name)}
         where ${policies.rule}`,
        [JSON.stringify(row)],
      );
      return found.length > 0;
    });
  } catch {
    return false;
  }
}
