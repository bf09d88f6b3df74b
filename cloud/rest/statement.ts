import type { Parameter } from '@/cloud/database';
import type { Catalog, Column, ForeignKey, Relation } from '@/cloud/rest/catalog';
import { apiError } from '@/cloud/rest/errors';
import { type Condition, type Query, type Selection, splitList, unquote } from '@/cloud/rest/query';

export const quote = (name: string) => `"${name.replaceAll('"', '""')}"`;

const COMPARISONS: Readonly<Record<string, string>> = {
  eq: '=',
  neq: '<>',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
  cs: '@>',
};

const IS_VALUES = new Set(['null', 'not_null', 'true', 'false', 'unknown']);

const arrayLiteral = (values: string[]) =>
  `{${values.map((value) => `"${value.replace(/[\\"]/g, '\\$&')}"`).join(',')}}`;

/** Builds one statement. Values become parameters; names come from the catalog or are refused. */
export class Statement {
  readonly parameters: Parameter[] = [];
  private aliases = 0;

  constructor(private readonly catalog: Catalog) {}

  bind(value: Parameter): string {
    this.parameters.push(value);
    return `$${this.parameters.length}`;
  }

  alias(): string {
    this.aliases += 1;
    return `t${this.aliases}`;
  }

  /** "column", "column->key" or "column->>key" of a relation, with the type that values compare with. */
  private reference(relation: Relation, alias: string, path: string): { sql: string; type: string } {
    const [name = '', ...steps] = path.split(/(->>?)/);
    const column: Column | undefined = relation.columns.get(name);
    if (!column) {
      throw apiError(400, '42703', `column ${relation.name}.${name} does not exist`);
    }
    const sql = `${alias}.${quote(name)}`;
    if (steps.length === 0) return { sql, type: column.type };
    let json = `to_jsonb(${sql})`;
    for (let index = 0; index < steps.length; index += 2) {
      const key = steps[index + 1] ?? '';
      const isPosition = /^-?\d+$/.test(key);
      json += `${steps[index]}${this.bind(key)}::${isPosition ? 'text::int' : 'text'}`;
    }
    return { sql: `(${json})`, type: steps.at(-2) === '->>' ? 'text' : 'jsonb' };
  }

  condition(relation: Relation, alias: string, condition: Condition): string {
    if (condition.kind === 'group') {
      const members = condition.conditions.map((member) => this.condition(relation, alias, member));
      return `${condition.negated ? 'not ' : ''}(${members.join(` ${condition.joint} `)})`;
    }
    const { sql, type } = this.reference(relation, alias, condition.path);
    const test = this.test(sql, type, condition.operator, condition.value);
    return condition.negated ? `not (${test})` : test;
  }

  private test(sql: string, type: string, operator: string, value: string): string {
    if (operator === 'in') {
      const values = splitList(value.replace(/^\(|\)$/g, '')).map((each) => unquote(each));
      return `${sql} = any(${this.bind(arrayLiteral(values))}::${type}[])`;
    }
    if (operator === 'is') {
      const wanted = value.toLowerCase();
      if (!IS_VALUES.has(wanted)) {
        throw apiError(400, 'PGRST100', `"failed to parse filter (is.${value})" (line 1, column 4)`);
      }
      return `${sql} is ${wanted.replace('_', ' ')}`;
    }
    if (operator === 'like' || operator === 'ilike') {
      return `${sql} ${operator} ${this.bind(value.replaceAll('*', '%'))}`;
    }
    const comparison = Object.hasOwn(COMPARISONS, operator) ? COMPARISONS[operator] : undefined;
    if (!comparison) {
      throw apiError(
        400,
        'PGRST100',
        `"failed to parse filter (${operator}.${value})" (line 1, column 1)`,
        `unexpected "${operator.charAt(0)}" expecting "not" or operator (eq, gt, ...)`,
      );
    }
    return `${sql} ${comparison} ${this.bind(value)}::${type}`;
  }

  /** `where …`, or nothing. */
  where(relation: Relation, alias: string, query: Query, also: string[] = []): string {
    const tests = [
      ...also,
      ...query.conditions.map((condition) => this.condition(relation, alias, condition)),
    ];
    return tests.length ? ` where ${tests.join(' and ')}` : '';
  }

  private tail(relation: Relation, alias: string, query: Query): string {
    const order = query.order.map(({ path, descending, nulls }) => {
      const { sql } = this.reference(relation, alias, path);
      return `${sql}${descending ? ' desc' : ''}${nulls ? ` nulls ${nulls}` : ''}`;
    });
    return [
      order.length ? ` order by ${order.join(', ')}` : '',
      query.limit === null ? '' : ` limit ${query.limit}`,
      query.offset ? ` offset ${query.offset}` : '',
    ].join('');
  }

  /** A whole `select` over a relation; `source` is where its rows come from. */
  select(
    relation: Relation,
    source: string,
    selections: Selection[],
    query: Query,
    also: (alias: string) => string[] = () => [],
  ): string {
    const alias = this.alias();
    const columns: string[] = [];
    const joins: string[] = [];
    for (const selection of selections.length ? selections : [{ kind: 'all' } as const]) {
      if (selection.kind === 'all') columns.push(`${alias}.*`);
      else if (selection.kind === 'column') {
        const { sql } = this.reference(relation, alias, selection.path);
        const name = selection.alias ?? selection.path.split(/->>?/).at(-1) ?? selection.path;
        columns.push(`${selection.cast ? `cast(${sql} as ${selection.cast})` : sql} as ${quote(name)}`);
      } else this.nest(relation, alias, selection, query, columns, joins);
    }
    const where = this.where(relation, alias, query, also(alias));
    const tail = this.tail(relation, alias, query);
    return `select ${columns.join(', ')} from ${source} as ${alias}${joins.join('')}${where}${tail}`;
  }

  private nest(
    relation: Relation,
    alias: string,
    selection: Extract<Selection, { kind: 'relation' }>,
    query: Query,
    columns: string[],
    joins: string[],
  ): void {
    const name = selection.alias ?? selection.name;
    const { key, target, many } = this.follow(relation, selection);
    const child = this.catalog.relations.get(target);
    if (!child) throw unknownTable(target);
    const nested: Query = query.nested.get(name) ?? {
      conditions: [],
      order: [],
      limit: null,
      offset: 0,
      nested: new Map(),
    };
    const [ownColumns, otherColumns] =
      key.table === relation.name && key.target === target && !many
        ? [key.columns, key.targetColumns]
        : [key.targetColumns, key.columns];
    const rows = this.select(child, `public.${quote(target)}`, selection.children, nested, (inner) =>
      ownColumns.map((own, index) => `${inner}.${quote(otherColumns[index] ?? '')} = ${alias}.${quote(own)}`),
    );
    const joined = this.alias();
    const one = many ? 'json_agg(row_to_json(found))' : 'row_to_json(found)';
    joins.push(
      ` ${selection.inner ? 'join' : 'left join'} lateral (select ${one} as data from (${rows}) as found) as ${joined} on ${selection.inner ? `${joined}.data is not null` : 'true'}`,
    );
    columns.push(`${many ? `coalesce(${joined}.data, '[]')` : `${joined}.data`} as ${quote(name)}`);
  }

  /** Finds the foreign key between a relation and the one nested in it. */
  private follow(
    relation: Relation,
    selection: Extract<Selection, { kind: 'relation' }>,
  ): { key: ForeignKey; target: string; many: boolean } {
    const { name, hint } = selection;
    const found: Array<{ key: ForeignKey; target: string; many: boolean }> = [];
    for (const key of this.catalog.foreignKeys) {
      const hinted = !hint || key.name === hint || key.columns.includes(hint) || key.target === hint;
      const named = key.name === name || (key.columns.length === 1 && key.columns[0] === name);
      if (key.table === relation.name && (key.target === name || named) && (hinted || named)) {
        found.push({ key, target: key.target, many: false });
      }
      if (key.target === relation.name && key.table === name && (hinted || key.table === hint)) {
        found.push({ key, target: key.table, many: !key.unique });
      }
    }
    const [first, second] = found;
    if (!first) {
      throw apiError(
        400,
        'PGRST200',
        `Could not find a relationship between '${relation.name}' and '${name}' in the schema cache`,
        `Searched for a foreign key relationship between '${relation.name}' and '${name}' in the schema 'public', but no matches were found.`,
      );
    }
    if (second) {
      throw apiError(
        300,
        'PGRST201',
        `Could not embed because more than one relationship was found for '${relation.name}' and '${name}'`,
        found.map(({ key }) => key.name).join(', '),
        `Try changing '${name}' to one of the following: ${found.map(({ key }) => `'${name}!${key.name}'`).join(', ')}. Find the desired relationship in the 'details' key.`,
      );
    }
    return first;
  }
}

export const unknownTable = (name: string) =>
  apiError(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`);
