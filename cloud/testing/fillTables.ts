import type { TestCloud } from '@/cloud/testing/testCloud';

/** Whose rows they are, the key that each of them has, and the word that ends all their texts. */
export interface Filling {
  business: string;
  branch: string;
  user: string;
  record: string;
  mark: string;
}

/** The texts of records that belong to one branch; those of the whole business differ from them. */
export const branchText = (mark: string) => `branch-${mark}`;
const businessText = (mark: string) => `business-${mark}`;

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

const TABLES = `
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
    and (not a.atthasdef or a.attname = 'id' or a.attname like '%user_id')
) as columns
from pg_class c where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'`;

const literal = (value: string) => `'${value.replaceAll("'", "''")}'`;

export const BRANCH_COLUMN = /branch(_local)?_id$/;

/** The rows in which one of these words stands, whatever the columns are called. */
export const rowsWith = (table: string, words: readonly string[]) =>
  `${table} t where t::text ~ ${literal(words.join('|'))}`;

function sampleOf(column: Column, filling: Filling, text: string): string {
  if (column.name === 'id') return literal(filling.record);
  if (column.name === 'business_id') return literal(filling.business);
  if (BRANCH_COLUMN.test(column.name)) return literal(filling.branch);
  if (column.refers_to === 'auth.users') return literal(filling.user);
  if (column.refers_to)
    return `(select id from ${rowsWith(column.refers_to, [filling.business, filling.user])} limit 1)`;
  if (column.words) return literal(column.words);
  if (column.type === 'uuid') return 'gen_random_uuid()';
  if (column.type === 'text') return literal(text);
  if (column.type === 'jsonb') return literal(JSON.stringify({ text }));
  if (column.type === 'boolean') return 'false';
  if (column.type.endsWith('[]')) return "'{}'";
  return /^(date|timestamp)/.test(column.type) ? 'now()' : '1';
}

/** Gives a business one row in every table where it has none, whatever tables there are by now. */
export async function fillTables(cloud: TestCloud, filling: Filling): Promise<string[]> {
  const tables = await cloud.sql<Table>(TABLES);
  let waiting = tables;
  while (waiting.length > 0) {
    const later: Table[] = [];
    let reason: unknown;
    for (const table of waiting) {
      const names = table.columns.map(({ name }) => `"${name}"`).join(', ');
      const isPrivate = table.columns.some((column) => BRANCH_COLUMN.test(column.name));
      // The text is unique in its branch, as some tables ask, and differs from one table to the next.
      const text = `${table.name} ${isPrivate ? branchText(filling.mark) : businessText(filling.mark)}`;
      const values = table.columns.map((column) => sampleOf(column, filling, text)).join(', ');
      try {
        await cloud.sql(
          `insert into public.${table.name} (${names}) select ${values}
           where not exists (select from ${rowsWith(`public.${table.name}`, [filling.business, filling.user])})`,
        );
      } catch (error) {
        // The table that this one refers to may still be empty.
        reason = new Error(`${table.name}: ${error instanceof Error ? error.message : error}`);
        later.push(table);
      }
    }
    if (later.length === waiting.length) throw reason;
    waiting = later;
  }
  return tables.map(({ name }) => name);
}
