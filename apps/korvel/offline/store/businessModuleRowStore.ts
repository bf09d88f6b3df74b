import { createRowStore } from './rowStore';

/** Employees, customers and the catalogue: a row for each of their records. */
export const businessModuleRowStore = createRowStore({
  fileName: 'business-module-projections.db',
  table: 'projection_rows',
  indexes: ['projection_rows_updated_idx ON projection_rows (updated_at DESC)'],
});
