import { escapeDocumentText } from './documentFields';

/** Text, or HTML that was made safe already. */
export type PaperCell = string | number | { html: string };

/** All of a column stands here: a new one brings its head, its cells and its sum, and moves no other. */
export interface PaperColumn<Row> {
  /** In its reader's language, as all that is printed. */
  title: string;
  cell(row: Row, place: number): PaperCell;
  /** Stands under the column's cells. The columns before the first that has one say that it is the total. */
  total?: PaperCell;
  align?: 'center' | 'right';
  /** The part of the table's width, in percent; or a width that stays the same on any paper. */
  width?: number | `${number}px`;
  /** The class by which the paper's style knows it. "name": it says what a row is about. */
  className?: string;
  /** The same of a single cell. */
  classOf?(row: Row): string | undefined;
  /** The colour behind a single cell. */
  fillOf?(row: Row): string | undefined;
  /** A cell that takes the rest of its row, in place of the columns behind it. */
  isWide?(row: Row): boolean;
  /** Said once for all rows of a group. */
  isOfGroup?: true;
}

interface TableParts<Row> {
  className?: string;
  /** Stands beside the sums. Absent: no row has any. */
  totalLabel?: string;
  /** Shown in place of rows, where there are none. */
  none?: string;
  /** HTML attributes of a row. */
  rowAttributes?(row: Row): string;
  /**
   * The group of a row: rows that follow each other with the same one stay together. Absent: all are one
   * group.
   */
  groupOf?(row: Row): unknown;
}

const htmlOf = (cell: PaperCell | undefined) =>
  typeof cell === 'object' ? cell.html : escapeDocumentText(cell);

const classesHtml = (...names: ReadonlyArray<string | undefined>) => {
  const known = names.filter(Boolean).join(' ');
  return known && ` class="${known}"`;
};

function widthHtml(width: PaperColumn<unknown>['width']): string {
  if (!width) return '';
  return ` style="width:${typeof width === 'number' ? `${width}%` : width}"`;
}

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

/** The rows in their groups, each row with its place in the table. */
function groupsOf<Row>(rows: readonly Row[], groupOf: (row: Row) => unknown) {
  const groups: Array<Array<{ row: Row; place: number }>> = [];
  for (const [place, row] of rows.entries()) {
    const last = groups.at(-1);
    if (last?.[0] && groupOf(last[0].row) === groupOf(row)) last.push({ row, place });
    else groups.push([{ row, place }]);
  }
  return groups;
}

function cellsOf<Row>(
  columns: ReadonlyArray<PaperColumn<Row>>,
  { row, place }: { row: Row; place: number },
  { isFirst, size }: { isFirst: boolean; size: number },
): string {
  const wide = columns.findIndex(({ isWide }) => isWide?.(row));
  const shown = wide < 0 ? columns : columns.slice(0, wide + 1);
  const cells = shown.map(({ align, className, classOf, fillOf, isOfGroup, cell }, index) => {
    if (isOfGroup && !isFirst) return '';
    const fill = fillOf?.(row);
    const attributes = [
      classesHtml(align, className, classOf?.(row)),
      isOfGroup && size > 1 && ` rowspan="${size}"`,
      index === wide && ` colspan="${columns.length - wide}"`,
      fill && ` style="background:${escapeDocumentText(fill)}"`,
    ];
    return `<td${attributes.filter(Boolean).join('')}>${htmlOf(cell(row, place))}</td>`;
  });
  return cells.join('');
}

/** A phone has no room for columns: it reads here which one names a row, and which figure stands beside that. */
function partsOf<Row>(columns: ReadonlyArray<PaperColumn<Row>>) {
  const name =
    columns.find(({ className }) => className === 'name') ??
    columns.find(({ align, title }) => align === undefined && title !== '#');
  const figures = columns.filter(({ align }) => align === 'right');
  const value = figures.findLast(({ total }) => total !== undefined) ?? figures.at(-1);
  return (column: PaperColumn<Row>) =>
    column === name ? ' data-name' : column === value ? ' data-value' : '';
}

/** A table of a paper, as HTML. */
export function paperTable<Row>(
  columns: ReadonlyArray<PaperColumn<Row>>,
  rows: readonly Row[],
  {
    className = 'lines',
    totalLabel,
    none = '',
    rowAttributes = () => '',
    groupOf = () => '',
  }: TableParts<Row> = {},
): string {
  const partOf = partsOf(columns);
  const heads = columns.map((column) => {
    const { title, align, width, className: name } = column;
    const attributes = `${partOf(column)}${classesHtml(align, name)}${widthHtml(width)}`;
    return `<th${attributes}>${escapeDocumentText(title)}</th>`;
  });
  const bodies = groupsOf(rows, groupOf).map((group) =>
    group
      .map((each, index) => {
        const cells = cellsOf(columns, each, { isFirst: index === 0, size: group.length });
        return `<tr${rowAttributes(each.row)}>${cells}</tr>`;
      })
      .join(''),
  );
  if (rows.length === 0 && none) {
    bodies.push(`<tr><td colspan="${columns.length}">${escapeDocumentText(none)}</td></tr>`);
  } else if (totalLabel !== undefined) {
    bodies.push((bodies.pop() ?? '') + totalRow(columns, totalLabel));
  }
  const body = (bodies.length > 0 ? bodies : ['']).map((each) => `<tbody>${each}</tbody>`).join('');
  return `<table${classesHtml(className)}><thead><tr>${heads.join('')}</tr></thead>${body}</table>`;
}

export interface PaperSum {
  label: string;
  amount: PaperCell;
  /** The class by which the paper's style knows it. */
  className?: string;
}

/** How a total comes about, an amount a line. */
export const sumsTable = (sums: readonly PaperSum[], className = 'sums'): string =>
  `<table${classesHtml(className)}><tbody>${sums
    .map(
      ({ label, amount, className: name }) =>
        `<tr${classesHtml(name)}><td>${escapeDocumentText(label)}</td><td data-value>${htmlOf(amount)}</td></tr>`,
    )
    .join('')}</tbody></table>`;
