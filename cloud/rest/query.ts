import { apiError } from '@/cloud/rest/errors';

/** One entry of a `select` list. */
export type Selection =
  | { kind: 'all' }
  | { kind: 'column'; path: string; alias: string | null; cast: string | null }
  | {
      kind: 'relation';
      name: string;
      alias: string | null;
      hint: string | null;
      inner: boolean;
      children: Selection[];
    };

export type Condition =
  | { kind: 'test'; path: string; operator: string; value: string; negated: boolean }
  | { kind: 'group'; joint: 'and' | 'or'; conditions: Condition[]; negated: boolean };

export interface Order {
  path: string;
  descending: boolean;
  nulls: 'first' | 'last' | null;
}

/** What a query asks of one relation; `nested` holds what it asks of the relations inside it. */
export interface Query {
  conditions: Condition[];
  order: Order[];
  limit: number | null;
  offset: number;
  nested: Map<string, Query>;
}

const emptyQuery = (): Query => ({ conditions: [], order: [], limit: null, offset: 0, nested: new Map() });

const cannotParse = (what: string, text: string) =>
  apiError(400, 'PGRST100', `"failed to parse ${what} (${text})" (line 1, column 1)`, 'unexpected input');

/** Cuts a text at the commas outside quotes and brackets. */
export function splitList(text: string): string[] {
  const parts: string[] = [];
  let depth = 0;
  let quoted = false;
  let part = '';
  for (let index = 0; index < text.length; index += 1) {
    const character = text.charAt(index);
    if (quoted && character === '\\') {
      part += character + text.charAt(index + 1);
      index += 1;
      continue;
    }
    if (character === '"') quoted = !quoted;
    if (!quoted && '({'.includes(character)) depth += 1;
    if (!quoted && ')}'.includes(character)) depth -= 1;
    if (character === ',' && depth === 0 && !quoted) {
      parts.push(part);
      part = '';
    } else part += character;
  }
  if (part !== '' || parts.length > 0) parts.push(part);
  return parts;
}

export function unquote(text: string): string {
  if (!text.startsWith('"') || !text.endsWith('"') || text.length < 2) return text;
  return text.slice(1, -1).replace(/\\(.)/g, '$1');
}

const RELATION = /^(?:([^:()]+):)?([A-Za-z_][\w$]*)((?:![A-Za-z_][\w$]*)*)\((.*)\)$/s;
const COLUMN = /^(?:("[^"]+"|[^:,()]+):(?!:))?((?:"[^"]+"|[^:"])+?)(?:::([\w ]+))?$/s;

export function parseSelect(text: string): Selection[] {
  return splitList(text.trim()).map((raw): Selection => {
    const part = raw.trim();
    if (part === '*') return { kind: 'all' };
    const relation = RELATION.exec(part);
    if (relation) {
      const marks = (relation[3] ?? '').split('!').filter(Boolean);
      return {
        kind: 'relation',
        alias: relation[1] ?? null,
        name: relation[2] ?? '',
        inner: marks.includes('inner'),
        hint: marks.find((mark) => mark !== 'inner' && mark !== 'left') ?? null,
        children: parseSelect(relation[4] ?? ''),
      };
    }
    const column = COLUMN.exec(part);
    if (!column?.[2]) throw cannotParse('select parameter', text);
    return {
      kind: 'column',
      alias: column[1] ? unquote(column[1]) : null,
      path: unquote(column[2]),
      cast: column[3] ?? null,
    };
  });
}

const JOINT = /^(not\.)?(and|or)\((.*)\)$/s;
const TEST = /^(not\.)?([a-z]+)\.(.*)$/s;

function parseTest(path: string, text: string): Condition {
  const match = TEST.exec(text);
  if (!match?.[2]) throw cannotParse('filter', text);
  return { kind: 'test', path, operator: match[2], value: match[3] ?? '', negated: Boolean(match[1]) };
}

function parseMember(text: string): Condition {
  const group = JOINT.exec(text);
  if (group) {
    return {
      kind: 'group',
      joint: group[2] === 'or' ? 'or' : 'and',
      negated: Boolean(group[1]),
      conditions: splitList(group[3] ?? '').map((member) => parseMember(member.trim())),
    };
  }
  const match = /^("[^"]+"|[^."]+)\.(.*)$/s.exec(text);
  if (!match?.[1]) throw cannotParse('logic tree', text);
  const condition = parseTest(unquote(match[1]), match[2] ?? '');
  // Inside a list of conditions a value with a comma or a bracket stands in quotes.
  return condition.kind === 'test' && condition.operator !== 'in'
    ? { ...condition, value: unquote(condition.value) }
    : condition;
}

function parseOrder(text: string): Order[] {
  return splitList(text).map((part) => {
    const match = /^(.+?)(?:\.(asc|desc))?(?:\.(nullsfirst|nullslast))?$/.exec(part.trim());
    if (!match?.[1]) throw cannotParse('order', text);
    const nulls = match[3] === 'nullsfirst' ? 'first' : match[3] === 'nullslast' ? 'last' : null;
    return { path: unquote(match[1]), descending: match[2] === 'desc', nulls };
  });
}

function parseCount(name: string, text: string): number {
  if (!/^\d+$/.test(text)) throw cannotParse(`${name} parameter`, text);
  return Number(text);
}

const NOT_A_FILTER = new Set(['select', 'columns', 'on_conflict', 'apikey']);

/** Reads the filters, the order and the page of a request; `relations` are the nested names it may speak of. */
export function parseQuery(parameters: URLSearchParams, relations: ReadonlySet<string>): Query {
  const top = emptyQuery();
  const queryAt = (path: string[]): Query => {
    let query = top;
    for (const name of path) {
      const nested = query.nested.get(name) ?? emptyQuery();
      query.nested.set(name, nested);
      query = nested;
    }
    return query;
  };
  for (const [fullName, value] of parameters) {
    if (NOT_A_FILTER.has(fullName)) continue;
    const names = fullName.split('.');
    const path: string[] = [];
    while (names.length > 1 && relations.has(names[0] ?? '')) path.push(names.shift() ?? '');
    const name = names.join('.');
    const query = queryAt(path);
    if (name === 'order') query.order = parseOrder(value);
    else if (name === 'limit') query.limit = parseCount('limit', value);
    else if (name === 'offset') query.offset = parseCount('offset', value);
    else if (/^(not\.)?(and|or)$/.test(name)) query.conditions.push(parseMember(`${name}${value}`));
    else query.conditions.push(parseTest(unquote(name), value));
  }
  return top;
}

export function namesOfRelations(selections: Selection[]): Set<string> {
  const names = new Set<string>();
  for (const selection of selections) {
    if (selection.kind !== 'relation') continue;
    names.add(selection.alias ?? selection.name);
    for (const name of namesOfRelations(selection.children)) names.add(name);
  }
  return names;
}
