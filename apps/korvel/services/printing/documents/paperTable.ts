import { escapeDocumentText } from './documentFields';

/** Text, or HTML that was made safe already. */
export type PaperCell = string | number | { html: string };

/** All of a column stands here: a new one brings its head, its cells and its sum, and moves no other. */
export interface PaperColumn<Row> {
  /** In its reader's language, as all that is printed. */
  title: string;
  cell(row: Row, place: number): PaperCell;
  /** Under its cells. The columns before the first that has one say that it is the total. */
  total?: PaperCell;
  align?: 'center' | 'right';
  /** The part of the table's width, in percent. */
  width?: number;
  /** The class by which the paper's style knows it. */
  className?: string;
  /** The same of a single cell. */
  classOf?(row: Row): string | undefined;
}

interface TableParts<Row> {
  className?: string;
  /** Beside the sums. Absent: no row has any. */
  totalLabel?: string;
  /** In place of rows, where there are none. */
  none?: string;
  /** HTML attributes of a row. */
  rowAttributes?(row: Row): string;
}

const htmlOf = (cell: PaperCell | undefined) =>
  typeof cell === 'object' ? cell.html : escapeDocumentText(cell);

const classesHtml = (...names: ReadonlyArray<string | undefined>) => {
  const known = names.filter(Boolean).join(' ');
  return known && ` class="${known}"`;
};

function totalRow<Row>(columns: ReadonlyArray<PaperColumn<Row>>, label: string): string {
  const first = columns.findIndex(({ total }) => total !== undefined);
  if (first < 0) return '';
  const sums = columns
    .slice(first)
    .map(({ total, align, className }) => `<td${classesHtml(align, className)}>${htmlOf(total)}</td>`);
  const span = first > 1 ? ` colspan="${first}"` : '';
  const lead = first > 0 ? `<td${span}>${escapeDocumentText(label)}</td>` : '';
  return `<tr class="total">${lead}${sums.join('')}</tr>`;
}

/** A table of a paper, as HTML. */
export function paperTable<Row>(
  columns: ReadonlyArray<PaperColumn<Row>>,
  rows: readonly Row[],
  { className = 'lines', totalLabel, none = '', rowAttributes = () => '' }: TableParts<Row> = {},
): string {
  const heads = columns.map(
    ({ title, align, width, className: name }) =>
      `<th${classesHtml(align, name)}${width ? ` style="width:${width}%"` : ''}>${escapeDocumentText(title)}</th>`,
  );
  const lines = rows.map((row, place) => {
    const cells = columns.map(
      ({ align, className: name, classOf, cell }) =>
        `<td${classesHtml(align, name, classOf?.(row))}>${htmlOf(cell(row, place))}</td>`,
    );
    return `<tr${rowAttributes(row)}>${cells.join('')}</tr>`;
  });
  const isEmpty = rows.length === 0 && none;
  const body = isEmpty
    ? `<tr><td colspan="${columns.length}">${escapeDocumentText(none)}</td></tr>`
    : lines.join('') + (totalLabel === undefined ? '' : totalRow(columns, totalLabel));
  return `<table${classesHtml(className)}><thead><tr>${heads.join('')}</tr></thead><tbody>${body}</tbody></table>`;
}
