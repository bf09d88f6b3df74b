import type { SqlValue } from '@/platform/storage/sqlite.types';

export type SqliteCommand =
  /** Has the engine fetched, and opens no file. */
  | { kind: 'wake' }
  /** Asks the other tabs for the file, then takes it; whoever leaves it gives it back. */
  | { kind: 'hold' }
  /** Keeps the file to this tab, whose page cache then stays good from one statement to the next. */
  | { kind: 'take' }
  | { kind: 'leave' }
  | { kind: 'close' }
  | { kind: 'run'; sql: string; params: readonly SqlValue[] }
  | { kind: 'all'; sql: string; params: readonly SqlValue[] }
  | { kind: 'runMany'; sql: string; rows: ReadonlyArray<readonly SqlValue[]> };

export interface SqliteRequest {
  id: number;
  fileName: string;
  command: SqliteCommand;
}

export type SqliteAnswer = { id: number; result: unknown } | { id: number; error: string };

/** Names the lock between tabs. */
export const lockNameOf = (fileName: string): string => `korvel-sqlite:${fileName}`;
