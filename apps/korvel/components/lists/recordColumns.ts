import type { ReactNode } from 'react';
import type { TableColumn } from '@/apps/korvel/services/printing/exportTable';

/** A column of the table on a tablet, a line of the card on a phone, and a cell of the exported file. */
export interface RecordColumn<R> extends TableColumn<R> {
  /** In place of the text: a chip, a dot. */
  draw?: (record: R) => ReactNode;
  /** Of the table's width, beside others; 1 unless given. */
  share?: number;
  /** What its longest text needs: it is never cut. */
  minWidth?: number;
  /** On a phone's card. The first column is the title; the others follow in a line below it. */
  inCard?: 'right' | 'chip' | 'no';
}
