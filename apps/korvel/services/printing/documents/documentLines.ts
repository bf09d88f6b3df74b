import { plainText } from './documentFields';

/** A line of a document, for a screen that draws no pages. */
export interface DocumentLine {
  /** What it is about. */
  title: string;
  /** What is said of it below. */
  details: readonly string[];
  /** Stands at its right. */
  value: string;
  look: 'heading' | 'strong' | 'plain';
}

interface Element {
  tag: string;
  attributes: string;
  children: Array<Element | string>;
}

const TAGS = /<!--[\s\S]*?-->|<!doctype[^>]*>|<(\/?)([a-z][a-z\d]*)\b([^>]*)>|([^<]+)/gi;
const CHILDLESS = new Set(['br', 'col', 'hr', 'img', 'input', 'link', 'meta']);
const UNREAD = new Set(['head', 'style', 'script']);
/** Here a line ends. In these papers "b" stands within a line, "strong" and "small" have one of their own. */
const LINES = new Set(
  'body div section header footer p h1 h2 h3 strong small ul li dl dt dd table thead tbody tfoot tr td th'.split(
    ' ',
  ),
);
/** These stand beside each other on paper, and need room of their own here. */
const PARTS = new Set([...LINES].filter((tag) => tag !== 'strong' && tag !== 'small'));

function readElements(html: string): Element {
  const page: Element = { tag: 'body', attributes: '', children: [] };
  const open = [page];
  for (const [, end, name = '', attributes = '', text] of html.matchAll(TAGS)) {
    const parent = open.at(-1) ?? page;
    const tag = name.toLowerCase();
    if (text !== undefined) {
      // What somebody typed in lines is printed in lines.
      for (const [index, line] of text.split(/(?<=\S[^\S\n]*)\n+(?=\s*\S)/).entries()) {
        if (index > 0) parent.children.push({ tag: 'br', attributes: '', children: [] });
        parent.children.push(plainText(line.replaceAll('&nbsp;', ' ')).replace(/\s+/g, ' '));
      }
    } else if (end) {
      const begun = open.findLastIndex((element) => element.tag === tag);
      if (begun > 0) open.length = begun;
    } else if (tag === 'svg') {
      // Letters that were drawn have their words beside them.
      const words = plainText(/\baria-label="([^"]*)"/.exec(attributes)?.[1] ?? '');
      parent.children.push({ tag: 'strong', attributes: '', children: [words] });
      open.push({ tag, attributes, children: [] });
    } else if (tag) {
      const element: Element = { tag, attributes, children: [] };
      parent.children.push(element);
      if (!CHILDLESS.has(tag) && !attributes.endsWith('/')) open.push(element);
    }
  }
  return page;
}

const elementsIn = ({ children }: Element): Element[] =>
  children.filter((child) => typeof child !== 'string');

const allIn = (element: Element): Element[] => [element, ...elementsIn(element).flatMap(allIn)];

const hasClass = ({ attributes }: Element, ...names: readonly string[]) =>
  (/\bclass="([^"]*)"/.exec(attributes)?.[1] ?? '').split(' ').some((name) => names.includes(name));

/** The words of an element, in its lines. */
function textsOf(element: Element): string[] {
  const lines = [''];
  const add = (part: Element) => {
    const { tag, children } = part;
    // The first letter of a name stands where others have a logo.
    if (UNREAD.has(tag) || part.attributes.includes('aria-hidden="true"')) return;
    const isLine = LINES.has(tag) || tag === 'br';
    if (isLine) lines.push('');
    for (const child of children) {
      if (typeof child !== 'string') add(child);
      // Words that touch are kept apart by the paper's style.
      else if (/[^\s(₱]$/.test(lines.at(-1) ?? '') && /^[^\s.,:;)!?%]/.test(child)) lines.push(child);
      else lines.push((lines.pop() ?? '') + child);
    }
    if (isLine) lines.push('');
  };
  add(element);
  return lines.map((line) => line.replace(/\s+/g, ' ').trim()).filter(Boolean);
}

const lineOf = (line: Partial<DocumentLine>): DocumentLine => ({
  title: '',
  details: [],
  value: '',
  look: 'plain',
  ...line,
});

const spanOf = ({ attributes }: Element, way: 'row' | 'col') =>
  Number(new RegExp(`\\b${way}span="(\\d+)"`).exec(attributes)?.[1] ?? 1);

/** A paper says which words are the value of those beside them. */
const isValue = ({ attributes }: Element) => /(^|\s)data-value\b/.test(attributes);
const isName = ({ attributes }: Element) => /(^|\s)data-name\b/.test(attributes);

interface Cell {
  head: string;
  texts: string[];
  part?: 'name' | 'value';
}

/** The cells of each row under their heads, with those that reach into it from above. */
function cellsOf(heads: readonly Element[], rows: readonly Element[]): Cell[][] {
  const lasting = new Map<number, { cell: Element; rows: number }>();
  return rows.map((row) => {
    const cells: Cell[] = [];
    const own = elementsIn(row);
    for (let column = 0; own.length > 0 || lasting.has(column); ) {
      const above = lasting.get(column);
      const cell = above?.cell ?? own.shift();
      if (!cell) break;
      const left = (above?.rows ?? spanOf(cell, 'row')) - 1;
      if (left > 0) lasting.set(column, { cell, rows: left });
      else lasting.delete(column);
      const span = spanOf(cell, 'col');
      const texts = textsOf(cell);
      const over = heads.slice(column, column + span);
      const head = span === 1 && over[0] ? textsOf(over[0]).join(' ') : '';
      const part = over.some(isName) ? 'name' : over.some(isValue) ? 'value' : undefined;
      if (texts.length > 0) cells.push({ head, texts, part });
      column += span;
    }
    return cells;
  });
}

/** A phone has no room for a table's columns: each of its rows names them. */
function lineOfCells(cells: readonly Cell[]): DocumentLine {
  const name = cells.find(({ part }) => part === 'name') ?? cells[0];
  const sum = cells.find((cell) => cell.part === 'value' && cell !== name);
  const [title = '', ...more] = name?.texts ?? [];
  const sayCell = ({ head, texts }: Cell) => `${head} ${texts.join(', ')}`.trim();
  const facts = cells.filter((cell) => cell !== name && cell !== sum && cell.head !== '#');
  const details = [...more, facts.map(sayCell).join(' · ')].filter(Boolean);
  return lineOf({ title, details, value: sum ? sayCell(sum) : '', look: 'strong' });
}

/** More than this stands below its name, not beside it. */
const LONGEST_BESIDE = 40;

function lineOfPair(names: readonly string[], values: readonly string[], look: DocumentLine['look']) {
  const [title = '', ...details] = names;
  const value = values.join(' · ');
  return value.length > LONGEST_BESIDE || values.length > 1
    ? lineOf({ title, details: [...details, ...values], look })
    : lineOf({ title, details, value, look });
}

/** Words that stand in a line or two: "Cash sales", and how much. */
function linesOfWords(element: Element): DocumentLine[] {
  const inside = allIn(element);
  const isTotal = hasClass(element, 'total', 'grand', 'balance', 'sum', 'net') || /^h\d$/.test(element.tag);
  const look = isTotal ? 'strong' : 'plain';
  const sum = inside.find(isValue);
  if (sum) {
    const without = (part: Element): Element => ({
      ...part,
      children: part.children.map((child) =>
        child === sum
          ? { ...sum, tag: 'br', children: [] }
          : typeof child === 'string'
            ? child
            : without(child),
      ),
    });
    return [lineOfPair(textsOf(without(element)), textsOf(sum), look)];
  }
  const texts = textsOf(element);
  const [title = '', value = ''] = texts;
  if (texts.length === 2 && inside.some((part) => hasClass(part, 'caption'))) {
    return [lineOfPair([title], [value], look)];
  }
  const strong = inside.flatMap((part) => (part.tag === 'strong' ? textsOf(part) : []));
  return texts.map((text) => lineOf({ title: text, look: strong.includes(text) ? 'strong' : 'plain' }));
}

function linesIn(element: Element): DocumentLine[] {
  const { tag, children } = element;
  const parts = elementsIn(element);
  if (UNREAD.has(tag)) return [];
  if (parts.some(isValue)) return linesOfWords(element);
  if (/^h\d$/.test(tag)) return textsOf(element).map((title) => lineOf({ title, look: 'heading' }));
  const heads = tag === 'table' && parts.find((part) => part.tag === 'thead');
  if (heads) {
    const titles = elementsIn(elementsIn(heads)[0] ?? heads);
    const rows = parts.flatMap((part) => (part.tag === 'tbody' ? elementsIn(part) : []));
    return cellsOf(titles, rows).map(lineOfCells);
  }
  if (tag === 'dl') {
    return parts.flatMap((part, index) => {
      const value = parts[index + 1];
      const said = part.tag === 'dt' && value ? textsOf(value) : [];
      return said.length > 0 ? lineOfPair(textsOf(part), said, 'plain') : [];
    });
  }
  const isParted = (part: Element) => allIn(part).some((each) => PARTS.has(each.tag));
  if (tag === 'tr' ? !parts.some((cell) => elementsIn(cell).some(isParted)) : !parts.some(isParted)) {
    return linesOfWords(element);
  }
  // Words between the parts are lines of their own.
  const lines: DocumentLine[] = [];
  const loose: Element['children'] = [];
  const end = () => {
    lines.push(...linesOfWords({ tag: 'span', attributes: '', children: loose.splice(0) }));
  };
  for (const child of children) {
    if (typeof child === 'string' || !isParted(child)) loose.push(child);
    else {
      end();
      lines.push(...linesIn(child));
    }
  }
  end();
  return lines;
}

/** What a document says, from its top to its foot. What is to be filled in by hand needs paper. */
export const documentLines = (html: string): DocumentLine[] =>
  linesIn(readElements(html)).filter(
    ({ title, value, details }) => value || details.length > 0 || (title && !title.endsWith(':')),
  );
