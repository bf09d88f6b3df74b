import { declareRight } from '@/apps/korvel/offline/session/declaredRights';

const roles = ['branch_sales_manager'] as const;

/** Who writes quotations on paper, and what follows from them. */
export const quotationRights = {
  write: declareRight('quotations.create', { label: 'Write and send quotations', about: 'Selling', roles }),
  manage: declareRight('quotations.manage', {
    label: 'Cancel quotations, and change their papers and terms',
    about: 'Selling',
    roles,
  }),
  work: declareRight('jobs.manage', { label: 'Work off job orders', about: 'Selling', roles }),
  collect: declareRight('receivables.manage', {
    label: 'Manage receivables and statements',
    about: 'Customers and utang',
    roles,
  }),
} as const;
