import type { TestCloud } from '@/cloud/testing/testCloud';

/** Stands in every text of a filled row, so that a leak shows wherever it comes out. */
export const MARK = 'leak-of-b@example.com';

interface Column {
  name: string;
  type: string;
  /** The words that a check allows. */
  words: string | null;
  refers_to: string | null;
}

interface Table {
  name: string;
  columns: Column[];
}

const EMPTY_TABLES = `
select c.relname as name, (
  select jsonb_agg(jsonb_build_object(
    'name', a.attname,
    'type', format_type(a.atttypid, null),
    'words', (select (regexp_match(pg_get_constraintdef(k.oid), $$ARRAY\\['([^']*)'$$))[1] from pg_constraint k
      where k.conrelid = c.oid and k.contype = 'c' and k.conkey = array[a.attnum] limit 1),
    'refers_to', (select k.confrelid::regclass::text from pg_constraint k
      where k.conrelid = c.oid and k.contype = 'f' and k.conkey = array[a.attnum] limit 1)
  ))
  from pg_attribute a
  where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped and a.attidentity = ''
    -- A default that names the caller has none here.
    and (not a.atthasdef or a.attname like '%user_id')
) as columns
from pg_class c where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'`;

const literal = (value: string) => `'${value.replaceAll("'", "''")}'`;

function sampleOf(column: Column, ids: { business: string; branch: string; user: string }): string {
  if (column.name === 'business_id') return literal(ids.business);
  if (column.name.endsWith('branch_id')) return literal(ids.branch);
  if (column.refers_to === 'auth.users') return literal(ids.user);
  if (column.refers_to) return `(select id from ${column.refers_to} limit 1)`;
  if (column.words) return literal(column.words);
  if (column.type === 'uuid') return 'gen_random_uuid()';
  if (column.type === 'text') return literal(MARK);
  if (column.type === 'jsonb') return literal(JSON.stringify({ mark: MARK }));
  if (column.type === 'boolean') return 'false';
  if (column.type.endsWith('[]')) return "'{}'";
  return /^(date|timestamp)/.test(column.type) ? 'now()' : '1';
}

/** Puts one row of a business into every table that has none, whatever tables there are by now. */
export async function fillTables(
  cloud: TestCloud,
  ids: { business: string; branch: string; user: string },
): Promise<string[]> {
  const tables = await cloud.sql<Table>(EMPTY_TABLES);
  let waiting = tables;
  while (waiting.length > 0) {
    const later: Table[] = [];
    let reason: unknown;
    for (const table of waiting) {
      const names = table.columns.map(({ name }) => `"${name}"`).join(', ');
      const values = table.columns.map((column) => sampleOf(column, ids)).join(', ');
      try {
        await cloud.sql(
          `insert into public.${table.name} (${names}) select ${values}
           where not exists (select from public.${table.name})`,
        );
      } catch (error) {
        // Its parent may still be empty.
        reason = new Error(`${table.name}: ${error instanceof Error ? error.message : error}`);
        later.push(table);
      }
    }
    if (later.length === waiting.length) throw reason;
    waiting = later;
  }
  return tables.map(({ name }) => name);
}
