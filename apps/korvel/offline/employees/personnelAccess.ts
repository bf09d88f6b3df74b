import type { Access } from '@/apps/korvel/offline/store/kindOptions';
import { readers } from '@/apps/korvel/offline/sync/readers';

/** The rights to what only those know who pay people. */
export const personnelAccess: Access = {
  ...readers.wages,
  add: ['payroll.create', 'payroll.edit', 'payroll.manage'],
  change: ['payroll.create', 'payroll.edit', 'payroll.manage'],
  remove: [],
  shares: 'employees',
};
