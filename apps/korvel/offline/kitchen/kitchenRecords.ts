import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';

/** Says from how many minutes on a ticket has another colour. A branch has one of them, under its own id. */
export interface KitchenSlaSettings extends BusinessRecord {
  branchId: string;
  greenMinutes: number;
  neutralMinutes: number;
  yellowMinutes: number;
  colors: Record<'green' | 'neutral' | 'yellow' | 'red', string>;
  updatedBy?: string;
}

export const kitchenSla = declareRecords<KitchenSlaSettings>({
  name: 'kitchen_sla',
  domains: ['operations'],
  access: {
    ...readers.food_service,
    add: ['pos.use', 'orders.prepare'],
    change: ['pos.use', 'orders.prepare'],
    remove: [],
    shares: 'sales',
  },
  survivesReset: true,
  cloud: wholeRecord({ table: 'korvel_kitchen_sla' }),
});
