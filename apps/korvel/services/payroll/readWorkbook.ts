import { strFromU8, unzipSync } from 'fflate';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import type { WorkbookSheet } from './employeeFile';

const SIGNS: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

const plain = (text: string): string =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex, number, name) => {
    if (hex) return String.fromCodePoint(Number.parseInt(hex, 16));
    return number ? String.fromCodePoint(Number(number)) : (SIGNS[name] ?? whole);
  });

/** All that is written between the tags of one name, also where a word of it is bold. */
const textsIn = (xml: string, tag: string): string =>
  [...xml.matchAll(new RegExp(`<${tag}(?:\\s[^>]*)?>([\\s\\S]*?)</${tag}>`, 'g'))]
    .map(([, text = '']) => plain(text))
    .join('');

const attribute = (tag: string, name: string): string =>
  plain(new RegExp(`\\s${name}="([^"]*)"`).exec(tag)?.[1] ?? '');

/** "AB12" stands in the 28th column. */
const columnOf = (place: string): number =>
  [...place.replace(/\d/g, '')].reduce((column, letter) => column * 26 + letter.charCodeAt(0) - 64, 0) - 1;

function rowsOf(xml: string, shared: readonly string[]): unknown[][] {
  return [...xml.matchAll(/<row\b[^>]*>([\s\S]*?)<\/row>/g)].map(([, row = '']) => {
    const cells: unknown[] = [];
    for (const [, tag = '', inside = ''] of row.matchAll(/<c\b([^>]*?)(?:\/>|>([\s\S]*?)<\/c>)/g)) {
      const kind = attribute(tag, 't');
      const value = textsIn(inside, 'v');
      const place = attribute(tag, 'r');
      const text = kind === 's' ? shared[Number(value)] : kind === 'inlineStr' ? textsIn(inside, 't') : value;
      cells[place ? columnOf(place) : cells.length] = text ?? '';
    }
    return Array.from(cells, (cell) => cell ?? '');
  });
}

/** The sheets of an Excel file, in their order, each cell as its text. */
export function readWorkbook(bytes: Uint8Array): WorkbookSheet[] {
  let files: Record<string, Uint8Array>;
  try {
    files = unzipSync(bytes, {
      filter: ({ name }) => name.startsWith('xl/') && !name.startsWith('xl/media'),
    });
  } catch {
    throw new UserActionError('This file could not be read. Save it as .xlsx or .csv and try again.');
  }
  const read = (name: string) => (files[name] ? strFromU8(files[name]) : '');
  const shared = [...read('xl/sharedStrings.xml').matchAll(/<si>([\s\S]*?)<\/si>/g)].map(([, si = '']) =>
    textsIn(si, 't'),
  );
  const targets = new Map(
    [...read('xl/_rels/workbook.xml.rels').matchAll(/<Relationship\b([^>]*)>/g)].map(([, tag = '']) => [
      attribute(tag, 'Id'),
      attribute(tag, 'Target').replace(/^\/?(xl\/)?/, 'xl/'),
    ]),
  );
  return [...read('xl/workbook.xml').matchAll(/<sheet\b([^>]*)>/g)].map(([, tag = '']) => ({
    name: attribute(tag, 'name'),
    rows: rowsOf(read(targets.get(attribute(tag, 'r:id')) ?? ''), shared),
  }));
}
