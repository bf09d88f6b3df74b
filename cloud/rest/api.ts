/*
 * Turns HTTP requests for tables and procedures into SQL, runs it in a session opened with the
 * caller's claims, and shapes the result as PostgREST does. The path decides between a procedure
 * and a table, and for a table the method decides between reading and writing. A write becomes a
 * CTE named changed, from which the rows to return are then selected. Reads, writes that return
 * rows and procedures that answer with columns all meet in page, where PostgreSQL itself builds
 * the JSON body, and then in answer, which adds status and range. The texts joined into one query
 * must share one Statement, because it holds their parameters.
 */
import type { Database, Session } from '@/cloud/database';
import type { Answer, Request } from '@/cloud/http';
import { type Catalog, type Procedure, type Relation, readCatalog } from '@/cloud/rest/catalog';
import { apiError, databaseRefusal, isDatabaseError } from '@/cloud/rest/errors';
import { namesOfRelations, parseQuery, parseSelect, splitList, unquote } from '@/cloud/rest/query';
import { quote, Statement, unknownTable } from '@/cloud/rest/statement';
import type { Claims } from '@/cloud/tokens';

/** A hosted project never answers more at once, whatever the client asks for. */
const MOST_ROWS = 1000;

type Preferences = ReadonlyMap<string, string>;

/**
 * One page of rows as PostgreSQL wrote it: body is the text of a JSON array, rows its length, and
 * total the number of rows without limit and offset, or null when the client asked for no count.
 */
interface Page {
  body: string;
  rows: number;
  total: number | null;
}

function preferencesOf(request: Request): Preferences {
  // A header such as "return=representation, count=exact" becomes the entries return and count.
  // Without a header the map holds one entry with an empty name.
  const header = request.headers.prefer;
  const text = Array.isArray(header) ? header.join(',') : (header ?? '');
  return new Map(
    text
      .split(',')
      .map((part) => part.trim().split('='))
      .map(([name = '', value = '']) => [name, value]),
  );
}

const reads = ({ method }: Request) => method === 'GET' || method === 'HEAD';

const wantsOneRow = (request: Request) =>
  (request.headers.accept ?? '').includes('application/vnd.pgrst.object+json');

/** A body as PostgreSQL reads it, and the columns that it gives. */
function readRows(request: Request, relation: Relation): { text: string; columns: string[] } {
  let value: unknown;
  try {
    // An empty body counts as an empty object, so it gives one row without columns.
    value = JSON.parse(request.body.toString() || '{}');
  } catch {
    throw apiError(400, 'PGRST102', 'Empty or invalid json');
  }
  const rows = Array.isArray(value) ? value : [value];
  if (rows.some((row) => typeof row !== 'object' || row === null || Array.isArray(row))) {
    throw apiError(400, 'PGRST102', 'Empty or invalid json');
  }
  const named = request.query.get('columns');
  const columns = named
    ? splitList(named).map((name) => unquote(name.trim()))
    : Object.keys((rows[0] as Record<string, unknown> | undefined) ?? {});
  // Without a list in the query, the first row's keys stand for all rows, so every row must have
  // the same ones; sorting makes their order irrelevant. With a list, rows may differ, and keys
  // outside the list are not written.
  if (!named && rows.some((row) => Object.keys(row).sort().join() !== [...columns].sort().join())) {
    throw apiError(400, 'PGRST102', 'All object keys must match');
  }
  for (const column of columns) {
    if (relation.columns.has(column)) continue;
    throw apiError(
      400,
      'PGRST204',
      `Could not find the '${column}' column of '${relation.name}' in the schema cache`,
    );
  }
  return { text: JSON.stringify(rows), columns };
}

function readArguments(request: Request): Record<string, unknown> {
  if (request.method !== 'POST')
    throw apiError(405, 'PGRST117', `Unsupported HTTP method: ${request.method}`);
  try {
    const value: unknown = JSON.parse(request.body.toString() || '{}');
    // A plain value such as 5, or null, falls through to the same refusal as broken JSON.
    if (typeof value === 'object' && value !== null) return value as Record<string, unknown>;
  } catch {
    // Answered below.
  }
  throw apiError(400, 'PGRST102', 'Empty or invalid json');
}

/** The part of the hosted data API that the client library uses: tables and procedures. */
export class RestApi {
  private constructor(
    private readonly database: Database,
    private readonly catalog: Catalog,
  ) {}

  static async start(database: Database): Promise<RestApi> {
    // The catalog is read once, before the instance exists, so changes made to the schema later do
    // not reach it.
    return new RestApi(database, await readCatalog(database));
  }

  async handle(request: Request, claims: Claims): Promise<Answer> {
    const { 'accept-profile': read, 'content-profile': written } = request.headers;
    if ([read, written].some((schema) => schema !== undefined && schema !== 'public')) {
      throw apiError(406, 'PGRST106', 'The schema must be one of the following: public');
    }
    // The path /rest/v1/rpc/add gives "rpc" and "add", and /rest/v1/orders gives "orders" alone. A
    // bare "rpc" is looked up as a table.
    const [first = '', second] = decodeURIComponent(request.path.replace('/rest/v1/', '')).split('/');
    try {
      // The await is needed: without it a rejected promise would leave this block before the catch
      // could translate a database error.
      return await this.database.as(
        claims,
        (session) =>
          first === 'rpc' && second
            ? this.call(session, request, second)
            : this.table(session, request, first),
        { search_path: 'public, extensions', 'request.headers': JSON.stringify(request.headers) },
      );
    } catch (error) {
      throw isDatabaseError(error) ? databaseRefusal(error, claims.role) : error;
    }
  }

  private table(session: Session, request: Request, name: string): Promise<Answer> {
    const relation = this.catalog.relations.get(name);
    if (!relation) throw unknownTable(name);
    switch (request.method) {
      case 'GET':
      case 'HEAD':
        return this.read(session, request, relation);
      case 'POST':
      case 'PATCH':
      case 'DELETE':
        return this.write(session, request, relation);
      default:
        throw apiError(405, 'PGRST117', `Unsupported HTTP method: ${request.method}`);
    }
  }

  private async read(session: Session, request: Request, relation: Relation): Promise<Answer> {
    const found = await this.page(
      session,
      request,
      relation,
      new Statement(this.catalog),
      `public.${quote(relation.name)}`,
      '',
    );
    return this.answer(request, found, 200);
  }

  private async write(session: Session, request: Request, relation: Relation): Promise<Answer> {
    const statement = new Statement(this.catalog);
    const preferences = preferencesOf(request);
    // The change and the select that follows it in page end up in one SQL text, so both bind their
    // values to this one statement.
    const change = this.change(request, relation, statement, preferences);
    // Without a change, an empty select takes the place of the CTE, so the code below runs
    // unaltered and finds zero rows.
    const changed = (columns: string) =>
      change
        ? `with changed as (${change} returning ${columns})`
        : `with changed as (select ${columns} from public.${quote(relation.name)} as target where false)`;
    const returned = preferences.get('return') === 'representation';
    const status = request.method === 'POST' ? 201 : 200;
    if (!returned) {
      const rows = await session.rows<{ count: number }>(
        `${changed('1')} select count(*)::int as count from changed`,
        statement.parameters,
      );
      const count = rows[0]?.count ?? 0;
      return {
        status: request.method === 'POST' ? 201 : 204,
        headers: {
          'content-range': preferences.has('count') ? `*/${count}` : '*/*',
        },
      };
    }
    // An update also has the columns of given in scope, which a bare star would return as well,
    // hence target.*. An insert has no alias target, so there the star stands alone.
    const found = await this.page(
      session,
      request,
      relation,
      statement,
      'changed',
      `${changed(request.method === 'POST' ? '*' : 'target.*')} `,
    );
    return this.answer(request, found, status);
  }

  /** The statement that a write asks for; none where it gives no row, or nothing to change. */
  private change(
    request: Request,
    relation: Relation,
    statement: Statement,
    preferences: Preferences,
  ): string | null {
    const table = `public.${quote(relation.name)}`;
    const query = parseQuery(
      request.query,
      namesOfRelations(parseSelect(request.query.get('select') ?? '*')),
    );
    // A function, so that filters are bound only for PATCH and DELETE; an insert never calls it.
    // Without any filter the change would touch the whole table, so it is refused.
    const where = () => {
      const text = statement.where(relation, 'target', query);
      if (text) return text;
      const command = request.method === 'PATCH' ? 'UPDATE' : 'DELETE';
      throw apiError(400, '21000', `${command} requires a WHERE clause`);
    };
    if (request.method === 'DELETE') return `delete from ${table} as target${where()}`;

    const { text, columns } = readRows(request, relation);
    // An empty array, or a PATCH with an empty object, changes nothing, and write then uses its
    // empty select.
    if (text === '[]' || (request.method === 'PATCH' && columns.length === 0)) return null;
    const list = columns.map(quote).join(', ');
    // The table's own row type decides how each JSON value is converted, and a key that a row
    // lacks comes out as null.
    const body = `json_populate_recordset(null::${table}, ${statement.bind(text)}::json)`;
    if (request.method === 'PATCH') {
      const values = columns.map((column) => `${quote(column)} = given.${quote(column)}`).join(', ');
      return `update ${table} as target set ${values} from ${body} as given${where()}`;
    }
    if (columns.length === 0) return `insert into ${table} default values`;
    const given = columns.map((column) => `given.${quote(column)}`).join(', ');
    const rows =
      preferences.get('missing') === 'default'
        ? this.withDefaults(relation, statement, text, columns)
        : `select ${given} from ${body} as given`;
    const resolution = preferences.get('resolution');
    // With no resolution preferred, a duplicate key stays an error of the database.
    if (!resolution) return `insert into ${table} (${list}) ${rows}`;
    const target = request.query.get('on_conflict');
    const keys = target ? splitList(target).map((name) => unquote(name.trim())) : relation.primaryKey;
    const updates = columns.map((column) => `${quote(column)} = excluded.${quote(column)}`).join(', ');
    // Any resolution other than merge-duplicates skips the rows in conflict. PostgreSQL does not
    // return skipped rows, so they are missing from the representation and the count too.
    const action = resolution === 'merge-duplicates' ? `do update set ${updates}` : 'do nothing';
    return `insert into ${table} (${list}) ${rows} on conflict (${keys.map(quote).join(', ')}) ${action}`;
  }

  /** Rows in which a column that is not given takes its default instead of null. */
  private withDefaults(relation: Relation, statement: Statement, text: string, columns: string[]): string {
    // Builds the argument pairs for jsonb_build_object: a column state with the default
    // 'new'::text adds 'state', 'new'::text. The name is a string literal here and not an
    // identifier, so its single quotes are doubled. Columns without a default are left out and
    // stay null.
    const defaults = columns
      .map((column) => relation.columns.get(column))
      .filter((column) => column?.defaultValue)
      .map((column) => `'${column?.name.replaceAll("'", "''")}', ${column?.defaultValue}`)
      .join(', ');
    const given = columns.map((column) => `given.${quote(column)}`).join(', ');
    const table = `public.${quote(relation.name)}`;
    // The client's element stands to the right of ||, so what it sends wins over the default, even
    // an explicit null. The lateral join works per element, so a default such as gen_random_uuid()
    // gives each row its own value.
    return `select ${given} from jsonb_array_elements(${statement.bind(text)}::jsonb) as element
      cross join lateral jsonb_populate_record(null::${table}, jsonb_build_object(${defaults}) || element) as given`;
  }

  private async page(
    session: Session,
    request: Request,
    relation: Relation,
    statement: Statement,
    source: string,
    prefix: string,
  ): Promise<Page> {
    const selections = parseSelect(request.query.get('select') ?? '*');
    const asked = parseQuery(request.query, namesOfRelations(selections));
    // The filters of a write chose the rows that it changed; they say nothing about the rows as they are now.
    const query =
      source === 'changed'
        ? { ...asked, conditions: [] }
        : { ...asked, limit: Math.min(asked.limit ?? MOST_ROWS, MOST_ROWS) };
    // For reads and procedures the limit is capped by now: 5000 becomes 1000, 20 stays 20, and no
    // limit becomes 1000. Rows changed by a write are not capped, since cutting the list would
    // hide changes that were made.
    const rows = statement.select(relation, source, selections, query);
    const counted = preferencesOf(request).has('count');
    // Selects the same rows again without limit, offset and order, so the total goes beyond the
    // page. As part of the same query it sees the same snapshot as the body.
    const total = counted
      ? `(select count(*)::int from (${statement.select(relation, source, selections, { ...query, limit: null, offset: 0, order: [] })}) as counted)`
      : 'null::int';
    // json_agg over no rows gives null, which coalesce turns into an empty array. The cast to text
    // keeps the driver from parsing the body, which can then be sent as it is.
    const [found] = await session.rows<Page>(
      `${prefix}select coalesce(json_agg(row_to_json(page)), '[]')::text as body, count(*)::int as rows, ${total} as total from (${rows}) as page`,
      statement.parameters,
    );
    // An aggregate without grouping gives one row even for an empty page, so this is not the case
    // of zero rows found.
    if (!found) throw apiError(500, 'PGRST000', 'The database gave no answer');
    return found;
  }

  private answer(request: Request, found: Page, status: number): Answer {
    const offset = Number(request.query.get('offset') ?? 0);
    // Can apply only when a count was asked for. An offset equal to the total is allowed and gives
    // an empty page.
    if (reads(request) && found.total !== null && offset > found.total) {
      throw apiError(
        416,
        'PGRST103',
        'Requested range not satisfiable',
        `An offset of ${offset} was requested, but there are only ${found.total} rows.`,
      );
    }
    const range = found.rows === 0 ? '*' : `${offset}-${offset + found.rows - 1}`;
    // The last page of several is partial too, because its rows are compared with the total and
    // not its end.
    const partial = request.method === 'GET' && found.total !== null && found.rows < found.total;
    const headers = {
      'content-type': 'application/json; charset=utf-8',
      'content-range': `${range}/${found.total ?? '*'}`,
    };
    if (!wantsOneRow(request)) return { status: partial ? 206 : status, headers, body: found.body };
    // Zero rows are refused just as two are: the client asked for exactly one object.
    if (found.rows !== 1) {
      throw apiError(
        406,
        'PGRST116',
        'Cannot coerce the result to a single JSON object',
        `The result contains ${found.rows} rows`,
      );
    }
    // The body is an array of one element here, so cutting off the brackets leaves the object:
    // [{"id":1}] becomes {"id":1}.
    return { status, headers, body: found.body.slice(1, -1) };
  }

  private async call(session: Session, request: Request, name: string): Promise<Answer> {
    const given = readArguments(request);
    const procedure = this.choose(name, Object.keys(given));
    const statement = new Statement(this.catalog);
    // Arguments that were not given are left out of the call, so that PostgreSQL fills in their
    // defaults.
    const used = procedure.arguments.filter((argument) => Object.hasOwn(given, argument.name));
    const types = used.map((argument) => `${quote(argument.name)} ${argument.type}`).join(', ');
    const values = used
      .map((argument) => `${quote(argument.name)} := given.${quote(argument.name)}`)
      .join(', ');
    // The given values become one typed row, and lateral lets the procedure in the same from
    // clause read it. An argument amount of type integer is declared as "amount" integer and
    // passed as "amount" := given."amount".
    const source = used.length
      ? `json_to_record(${statement.bind(JSON.stringify(given))}::json) as given(${types}), lateral `
      : '';
    const result = `(select answer.* from ${source}public.${quote(name)}(${values}) as answer)`;

    if (procedure.columns) {
      const found = await this.page(session, request, procedure.columns, statement, result, '');
      if (procedure.returnsSet) return this.answer(request, found, 200);
      // A procedure that returns one composite value answers with the bare object. An empty page
      // leaves nothing between the brackets, which becomes null.
      return { ...this.answer(request, found, 200), body: found.body.slice(1, -1) || 'null' };
    }
    const [row] = await session.rows<{ body: string | null }>(
      procedure.returnsSet
        ? `select coalesce(json_agg(value), '[]')::text as body from ${result} as answer(value)`
        : `select to_json(value)::text as body from ${result} as answer(value)`,
      statement.parameters,
    );
    // Checked only after the query, because a procedure without a result is still called for its
    // effects.
    if (procedure.returnsNothing) return { status: 204 };
    return {
      status: 200,
      headers: { 'content-type': 'application/json; charset=utf-8' },
      body: row?.body ?? 'null',
    };
  }

  private choose(name: string, given: string[]): Procedure {
    // A procedure fits when it knows every given name and every argument without a default is
    // given. With a required and b optional, {a} and {a, b} fit, while {b} and {a, c} do not.
    const fitting = (this.catalog.procedures.get(name) ?? []).filter(
      (procedure) =>
        given.every((key) => procedure.arguments.some((argument) => argument.name === key)) &&
        procedure.arguments.every((argument) => argument.hasDefault || given.includes(argument.name)),
    );
    const [procedure] = fitting;
    if (!procedure) {
      const list = [...given].sort().join(', ');
      throw apiError(
        404,
        'PGRST202',
        given.length
          ? `Could not find the function public.${name}(${list}) in the schema cache`
          : `Could not find the function public.${name} without parameters in the schema cache`,
        `Searched for the function public.${name} ${given.length ? `with parameters ${list}` : 'without parameters'}, but no matches were found in the schema cache.`,
      );
    }
    // Overloads can fit together: f(a) and f(a, b default 0) both take {a}. The call is then
    // refused instead of picking one.
    if (fitting.length > 1) {
      const candidates = fitting.map((each) => {
        const list = each.arguments.map((argument) => `${argument.name} => ${argument.type}`);
        return `public.${name}(${list.join(', ')})`;
      });
      throw apiError(
        300,
        'PGRST203',
        `Could not choose the best candidate function between: ${candidates.join(', ')}`,
      );
    }
    return procedure;
  }
}
