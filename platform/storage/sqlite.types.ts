export type SqlValue = string | number | null | Uint8Array;

export interface SqlExecutor {
  run(sql: string, params?: readonly SqlValue[]): Promise<{ changes: number }>;
  all<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row[]>;
  first<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row | null>;
  /** Several statements without values, at the price of one where the file lies behind a worker. */
  script(sql: string): Promise<void>;
}

export interface SqlDatabase extends SqlExecutor {
  /**
   * Stores everything that the work does, or nothing when it fails. The work speaks to the file through `tx`
   * alone: a call of the database itself waits for the transaction's end, and so would never return.
   */
  transaction<T>(work: (tx: SqlExecutor) => Promise<T>): Promise<T>;
  /** One statement for many rows, in one transaction. */
  runMany(sql: string, rows: ReadonlyArray<readonly SqlValue[]>): Promise<void>;
  close(): Promise<void>;
}
