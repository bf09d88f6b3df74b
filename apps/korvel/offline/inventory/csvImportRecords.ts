import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';

/** How far a file has been read in: it goes on from there after a stop or a restart. */
export interface CsvImport extends BusinessRecord {
  branchId: string;
  /** Lines. */
  done: number;
  created: number;
  updated: number;
}

export const csvImports = declareRecords<CsvImport>({ name: 'csv_imports', domains: [] });
