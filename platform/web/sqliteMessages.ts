import type { SqlValue } from '@/platform/sqlite.types';

export type SqliteCommand =
  | { kind: 'open' }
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
