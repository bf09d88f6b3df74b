import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';

// Screens of quotations and accounts ask for single deeds. Which right each of them takes, stands here: nobody sets fifty switches.

const { write, manage, work, collect } = quotationRights;
/** For whoever opens the page. */
const PAGE: readonly PermissionKey[] = [];

const RIGHTS = {
  'catalog.create': ['products.create', 'products.edit'],
  'catalog.cost.view': [write],
  'catalog.price.override': ['products.create', 'products.edit'],

  'quotation.view': PAGE,
  'quotation.create': [write],
  'quotation.generate': [write],
  'quotation.discount.apply': [write],
  'quotation.price.override': [manage],
  'quotation.cost.view': [manage],
  'quotation.preview': [write],
  'quotation.print': [write],
  'quotation.download': [write],
  'quotation.email': [write],
  'quotation.drive': [write],
  'quotation.accept.manual': [manage],
  'quotation.accept.tablet': [write],
  'quotation.link.manage': [write],
  'quotation.revise': [write],
  'quotation.cancel': [manage],
  'quotation.convert': [write],

  'stock.reserve': [work],
  'stock.adjust': ['inventory.adjust'],
  'receivable.view': PAGE,
  'receivable.create': [collect],
  'receivable.settle': [collect],
  'receivable.adjust': [collect],
  'receivable.cancel': [collect],
  'payable.view': PAGE,
  'payable.create': ['bills.manage'],
  'payable.settle': ['bills.manage'],
  'payable.cancel': ['bills.delete'],
  'finance.settings': [manage],

  'statement.view': PAGE,
  'statement.generate': [collect],
  'statement.cancel': [collect],
  'statement.acknowledge': [collect],
  'statement.print': [collect],
  'statement.email': [collect],
  'statement.drive': [collect],
  'history.view': PAGE,
  'history.columns.manage': ['reports.view'],
  'history.export': ['reports.view'],
  'documents.view': PAGE,
  'documents.action': [manage],
  'documents.print': [write],
  'documents.email': [write],
  'documents.drive': [manage],

  'job_order.view': PAGE,
  'job_order.create': [write],
  'job_order.update': [work],
  'job_order.print': [work],
  'templates.manage': [manage],
  'audit.view': ['reports.view'],
} as const satisfies Readonly<Record<string, readonly PermissionKey[]>>;

export type PlenboPermission = keyof typeof RIGHTS;

const PLENBO_PERMISSION_KEYS = Object.keys(RIGHTS) as readonly PlenboPermission[];

const SLICES = {
  permissions: /^catalog\./,
  quotationPermissions: /^quotation\./,
  accountingPermissions: /^(stock|receivable|payable|finance)\./,
  reportingPermissions: /^(statement|history|documents)\./,
} as const;

export type PermissionSlices = Record<keyof typeof SLICES | 'allPermissions', readonly PlenboPermission[]>;

/** `can`: of `useCan`, or of the session. */
export function plenboPermissions(can: (right: PermissionKey) => boolean): PermissionSlices {
  const allPermissions = PLENBO_PERMISSION_KEYS.filter((key) => {
    const asked: readonly PermissionKey[] = RIGHTS[key];
    return asked.length === 0 || asked.some(can);
  });
  const slices = Object.entries(SLICES).map(([name, pattern]) => [
    name,
    allPermissions.filter((key) => pattern.test(key)),
  ]);
  return { ...Object.fromEntries(slices), allPermissions } as PermissionSlices;
}
