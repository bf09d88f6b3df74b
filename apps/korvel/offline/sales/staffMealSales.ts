import { declareTable } from '@/apps/korvel/offline/store/businessFile';
import { makeAsWritten } from '@/apps/korvel/offline/store/tableLayouts';
import { salesLedger } from './salesLedger';

/** Finds the sales with which somebody of the staff ate here, whoever pays for it. */
export const IS_STAFF_MEAL = "json_extract(value, '$.staffVoucherKind') IS NOT NULL";

// Staff meals are few among all sales, and their list opens as fast after years.
declareTable({
  name: 'staff_meal_sales',
  prepare: async (sql) => {
    const definition = `ON ${salesLedger.name} (business_id, branch_id, created_at, id) WHERE ${IS_STAFF_MEAL}`;
    await makeAsWritten(sql, 'INDEX', 'staff_meal_sales', definition);
  },
});
