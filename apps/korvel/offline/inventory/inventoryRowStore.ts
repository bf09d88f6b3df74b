import { createRowStore } from '@/apps/korvel/offline/store/rowStore';

/** Stock balances, a row for each item, and how far this device has pulled each dataset. */
export const inventoryRowStore = createRowStore({
  fileName: 'korvel-inventory.db',
  table: 'inventory_rows',
  deviceOnlyPrefix: 'korvel.business-module-sync.cursor.v1:',
  writeAheadLog: true,
});
