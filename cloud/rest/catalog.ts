/*
 * Reads from PostgreSQL's system catalogs what the schema public contains, and turns it into maps
 * by name for building queries. Three queries give the relations, the foreign keys and the
 * procedures; they build their nested lists as JSON, so each row arrives almost in its final form.
 * readCatalog runs them one after another in one transaction and only renames fields and groups
 * overloads.
 */
import type { Database } from '@/cloud/database';

export interface Column {
  name: string;
  type: string;
  /**
   * The default as an SQL expression, to be placed in a query and not used as a value. It is null
   * for generated columns, which may not be written.
   */
  defaultValue: string | null;
}

/**
 * Also describes the columns that a procedure answers with; its primary key is empty then.
 */
export interface Relation {
  name: string;
  columns: Map<string, Column>;
  primaryKey: string[];
}

export interface ForeignKey {
  name: string;
  table: string;
  columns: string[];
  target: string;
  targetColumns: string[];
  /** True when a target row has at most one row that refers to it. */
  unique: boolean;
}

export interface Procedure {
  name: string;
  arguments: Array<{ name: string; type: string; hasDefault: boolean }>;
  returnsSet: boolean;
  returnsNothing: boolean;
  /** The columns of the answer, or null when it is one plain value. */
  columns: Relation | null;
}

/** Lists what the API serves: the tables, keys and procedures of the schema "public". */
export interface Catalog {
  relations: Map<string, Relation>;
  foreignKeys: ForeignKey[];
  /**
   * A list for each name, because PostgreSQL lets procedures with different arguments share one.
   */
  procedures: Map<string, Procedure[]>;
}

interface RelationRow {
  name: string;
  columns: Column[];
  primary_key: string[];
}

interface ProcedureRow {
  name: string;
  arguments: Procedure['arguments'];
  returns_set: boolean;
  returns_nothing: boolean;
  columns: Column[] | null;
}

/**
 * Covers tables, views, materialized views and partitioned tables. Columns that were dropped keep
 * their row in pg_attribute, and system columns have numbers below one, so both are filtered out.
 * The primary key keeps the order of its constraint and not that of the table; a view has an empty
 * one.
 */
const RELATIONS = `
select c.relname as name,
  (select jsonb_agg(jsonb_build_object(
      'name', a.attname,
      'type', format_type(a.atttypid, a.atttypmod),
      'defaultValue', case when a.attgenerated = '' then pg_get_expr(d.adbin, d.adrelid) end
    ) order by a.attnum)
    from pg_attribute a left join pg_attrdef d on d.adrelid = a.attrelid and d.adnum = a.attnum
    where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped) as columns,
  coalesce((select jsonb_agg(a.attname order by k.position)
    from pg_constraint p cross join unnest(p.conkey) with ordinality k(number, position)
    join pg_attribute a on a.attrelid = p.conrelid and a.attnum = k.number
    where p.conrelid = c.oid and p.contype = 'p'), '[]') as primary_key
from pg_class c
where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v', 'm', 'p')`;

/**
 * Both column lists follow the position within the constraint, so columns[i] refers to
 * targetColumns[i]. The key is unique when a primary or unique key lies wholly within its columns:
 * for a foreign key on (a, b), unique (a) is enough, while unique (a, b, c) is not.
 */
const FOREIGN_KEYS = `
select f.conname as name, f.conrelid::regclass::text as table, f.confrelid::regclass::text as target,
  (select jsonb_agg(a.attname order by k.position) from unnest(f.conkey) with ordinality k(number, position)
    join pg_attribute a on a.attrelid = f.conrelid and a.attnum = k.number) as columns,
  (select jsonb_agg(a.attname order by k.position) from unnest(f.confkey) with ordinality k(number, position)
    join pg_attribute a on a.attrelid = f.confrelid and a.attnum = k.number) as "targetColumns",
  exists (select from pg_constraint u where u.conrelid = f.conrelid and u.contype in ('p', 'u')
    and u.conkey <@ f.conkey) as unique
from pg_constraint f
join pg_class t on t.oid = f.conrelid join pg_class r on r.oid = f.confrelid
where f.contype = 'f' and t.relnamespace = 'public'::regnamespace and r.relnamespace = 'public'::regnamespace`;

/**
 * Defaults belong to the last input arguments: with three inputs and one default, only n = 3 lies
 * above 3 - 1. The type is read at n - 1 because proargtypes counts from zero. Columns come from
 * the output arguments when there are several, otherwise from a composite return type; anything
 * else leaves them null and is one plain value. Trigger functions are left out, since they cannot
 * be called directly.
 */
const PROCEDURES = `
select p.proname as name,
  coalesce((select jsonb_agg(jsonb_build_object(
      'name', coalesce(p.proargnames[n], ''),
      'type', format_type(p.proargtypes[n - 1], null),
      'hasDefault', n > p.pronargs - p.pronargdefaults
    ) order by n) from generate_series(1, p.pronargs) n), '[]') as arguments,
  p.proretset as returns_set,
  p.prorettype = 'void'::regtype as returns_nothing,
  case
    when p.proargmodes && '{o,b,t}' and (select count(*) from unnest(p.proargmodes) mode where mode <> 'i') > 1
      then (select jsonb_agg(jsonb_build_object('name', p.proargnames[n], 'type',
        format_type(p.proallargtypes[n], null), 'defaultValue', null) order by n)
        from generate_subscripts(p.proallargtypes, 1) n where p.proargmodes[n] <> 'i')
    when t.typtype = 'c' then (select jsonb_agg(jsonb_build_object('name', a.attname, 'type',
        format_type(a.atttypid, a.atttypmod), 'defaultValue', null) order by a.attnum)
        from pg_attribute a where a.attrelid = t.typrelid and a.attnum > 0 and not a.attisdropped)
  end as columns
from pg_proc p join pg_type t on t.oid = p.prorettype
where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and p.prorettype <> 'trigger'::regtype`;

const relationOf = (name: string, columns: Column[], primaryKey: string[] = []): Relation => ({
  name,
  columns: new Map(columns.map((column) => [column.name, column])),
  primaryKey,
});

export async function readCatalog(database: Database): Promise<Catalog> {
  return database.transaction(async (session) => {
    const relations = await session.rows<RelationRow>(RELATIONS);
    const foreignKeys = await session.rows<ForeignKey>(FOREIGN_KEYS);
    const procedures = new Map<string, Procedure[]>();
    // Overloads arrive as separate rows and are gathered under their shared name. Columns that are
    // null stay null, and this is how a caller tells a plain value from a row.
    for (const row of await session.rows<ProcedureRow>(PROCEDURES)) {
      procedures.set(row.name, [
        ...(procedures.get(row.name) ?? []),
        {
          name: row.name,
          arguments: row.arguments,
          returnsSet: row.returns_set,
          returnsNothing: row.returns_nothing,
          columns: row.columns && relationOf(row.name, row.columns),
        },
      ]);
    }
    return {
      relations: new Map(
        relations.map((row) => [row.name, relationOf(row.name, row.columns, row.primary_key)]),
      ),
      foreignKeys,
      procedures,
    };
  });
}
