import type { ReactNode } from 'react';
import { type TableColumn, textOf } from '@/apps/korvel/services/printing/exportTable';

/** A column of the table on a tablet, a line of the card on a phone, and a cell of the exported file. */
export interface RecordColumn<R> extends TableColumn<R> {
  /**
   * Draws a chip or a dot in place of the text. A first column that draws itself shows `folded`, too: what the columns say that have
   * no room beside it.
   */
  draw?: (record: R, folded: string) => ReactNode;
  /** The column's share of the table's width, beside others; 1 unless given. */
  share?: number;
  /** The width that the longest text needs: it is never cut. */
  minWidth?: number;
  /**
   * Where a table is too narrow for all its columns, this one stands in grey below the first column's text; the lowest number goes
   * first.
   */
  folds?: number;
  /** What it says there, where its text alone could be anything: "₱12.00". */
  foldedText?: (record: R) => string;
  /**
   * The column's place on a phone's card. The first one is the title; the others follow in a line below it.
   */
  inCard?: 'right' | 'chip' | 'no';
}

/** Between two columns. */
export const COLUMN_GAP = 20;
/**
 * The width of a chip with a state in it, which has one line: "Naka-schedule" was cut beside columns that
 * were empty.
 */
const CHIP_WIDTH = 112;

/** "₱12,345.00" on one line: a sum that breaks, or ends in dots, is another one. */
const AMOUNT_WIDTH = 78;
const WORD_WIDTH = 64;

export const leastWidthOf = <R>({ draw, isNumber, share = 1, minWidth }: RecordColumn<R>): number =>
  minWidth ?? (isNumber ? AMOUNT_WIDTH : draw && share >= 1 ? CHIP_WIDTH : WORD_WIDTH);

export interface FittedColumns<R> {
  shown: ReadonlyArray<RecordColumn<R>>;
  folded: ReadonlyArray<RecordColumn<R>>;
  /** False where even the columns that don't fold have no room to be read: cards show the same. */
  isRoomy: boolean;
}

/** Answers which columns a table has room for, and which ones it folds. */
export function fitColumns<R>(columns: ReadonlyArray<RecordColumn<R>>, room: number): FittedColumns<R> {
  const shown = [...columns];
  const widthOf = () => shown.reduce((sum, column) => sum + leastWidthOf(column) + COLUMN_GAP, -COLUMN_GAP);
  const next = () =>
    shown
      .filter(({ folds }) => folds !== undefined)
      .sort((a, b) => (a.folds ?? 0) - (b.folds ?? 0))
      .at(0);
  for (let column = next(); column && widthOf() > room; column = next())
    shown.splice(shown.indexOf(column), 1);
  const folded = columns.filter((column) => !shown.includes(column));
  return { shown, folded, isRoomy: widthOf() <= room };
}

/** The width of a telephone number, which stays on one line. */
export const PHONE_COLUMN = 104;
export const BARCODE_COLUMN = 104;

/** Answers the columns without that of this title where nothing would stand in it. */
export function unlessEmpty<R>(
  title: string,
  columns: ReadonlyArray<RecordColumn<R>>,
  records: readonly R[] = [],
): ReadonlyArray<RecordColumn<R>> {
  const column = columns.find((each) => each.title === title);
  const isFilled = column && records.some((record) => textOf(column, record));
  return isFilled ? columns : columns.filter((each) => each !== column);
}
