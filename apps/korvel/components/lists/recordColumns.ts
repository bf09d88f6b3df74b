import type { ReactNode } from 'react';
import { type TableColumn, textOf } from '@/apps/korvel/services/printing/exportTable';

/** A column of the table on a tablet, a line of the card on a phone, and a cell of the exported file. */
export interface RecordColumn<R> extends TableColumn<R> {
  /** Draws a chip or a dot in place of the text. */
  draw?: (record: R) => ReactNode;
  /** The column's share of the table's width, beside others; 1 unless given. */
  share?: number;
  /** The width that the longest text needs: it is never cut. */
  minWidth?: number;
  /**
   * The column's place on a phone's card. The first one is the title; the others follow in a line below it.
   */
  inCard?: 'right' | 'chip' | 'no';
}

/** The width of a telephone number, which stays on one line. */
export const PHONE_COLUMN = 104;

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
