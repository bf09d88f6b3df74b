import { inventoryTransfers } from '@/apps/korvel/offline/inventory/transfers/transferRecords';
import type { InventoryTransfer, TransferStatus } from '@/apps/korvel/offline/inventory/transfers/types';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import { canViewWorkspaceBranchDomain } from '@/apps/korvel/services/workspace/branchVisibility';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import type { SqlValue } from '@/platform/storage/sqlite';
import { startOfBusinessDay } from '@/platform/values/businessDate';
import { searchForm } from '@/platform/values/searchForm';
import type { TransferType } from './transferWords';

export interface TransferFilter {
  businessId: string;
  /** Whose inbox it is. */
  branchId: string;
  status?: TransferStatus;
  type?: TransferType;
  source?: string;
  target?: string;
  /** Days, "YYYY-MM-DD", both included. */
  from?: string;
  to?: string;
  query?: string;
}

const isRecall = "(kind = 'recall' OR status = 'resolved_recall')";
const ofType: Readonly<Record<TransferType, string>> = {
  Request: "kind = 'order_request'",
  Recall: `kind <> 'order_request' AND ${isRecall}`,
  External: `target IS NULL AND kind <> 'order_request' AND NOT ${isRecall}`,
  Send: `target <> ? AND kind <> 'order_request' AND NOT ${isRecall}`,
  Receive: `target = ? AND kind <> 'order_request' AND NOT ${isRecall}`,
};

/** The branch's own, and those of the branches whose transfers the owner shows it. */
async function shownBranches({ businessId, branchId }: TransferFilter): Promise<string[]> {
  const { workspaceMainVisibility: grants } = await getBusinessProfile(businessId);
  const others = Object.keys(grants?.[branchId] ?? {});
  return [
    branchId,
    ...others.filter(
      (other) => other !== branchId && canViewWorkspaceBranchDomain(grants, branchId, other, 'transfers'),
    ),
  ];
}

async function conditionOf(
  filter: TransferFilter,
): Promise<{ where: string; params: SqlValue[]; search?: string }> {
  const { branchId, status, type, source, target, from, to, query } = filter;
  const branches = await shownBranches(filter);
  const among = placeholders(branches.length);
  // "+": read off the newest on. The transfers of a branch are most of them.
  const parts = [`(+source IN (${among}) OR +target IN (${among}))`];
  const params: SqlValue[] = [...branches, ...branches];
  const add = (condition: string, ...values: SqlValue[]) => {
    parts.push(condition);
    params.push(...values);
  };
  if (status) add('status = ?', status);
  if (type) add(ofType[type], ...(ofType[type].includes('?') ? [branchId] : []));
  if (source) add('source = ?', source);
  if (target) add('target = ?', target);
  if (from) add('created_at >= ?', startOfBusinessDay(from));
  if (to) add('created_at < ?', startOfBusinessDay(to, 1));
  // The longest is the rarest, and looked up.
  const [search, ...words] = searchForm(query)
    .split(' ')
    .sort((a, b) => b.length - a.length);
  for (const word of words) add('instr(search, ?) > 0', word);
  return { where: parts.join(' AND '), params, search };
}

/** Newest first. */
export const pageTransfers = async (
  filter: TransferFilter,
  { after, limit }: { after?: string | null; limit?: number } = {},
): Promise<RecordPage<InventoryTransfer>> =>
  inventoryTransfers.page(
    { businessId: filter.businessId },
    { ...(await conditionOf(filter)), by: 'created_at', descending: true, after, limit },
  );

export const countTransfers = async (filter: TransferFilter): Promise<number> =>
  inventoryTransfers.count({ businessId: filter.businessId }, await conditionOf(filter));
