import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { CloudTable } from '@/apps/korvel/offline/store/kindOptions';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { openCloud } from '@/platform/cloud/openCloud';
import type { ActivityPage } from './activitySource';

const ANSWER_MS = 8000;

/** A phone that only watches keeps none of a branch's records. */
export const onlyWatches = async (): Promise<boolean> =>
  (await loadVerifiedKorvelSession())?.role === 'owner_monitor';

interface Kind<R> {
  options: { cloud?: CloudTable<R> };
}

/** The newest records of a kind between two times, as the cloud has them: for whoever keeps none. Without a network there are none. */
export async function newestFromAfar<R extends BusinessRecord>(
  { options }: Kind<R>,
  { businessId, branchId }: BranchScope,
  {
    from,
    until,
    limit,
    offset = 0,
    only = {},
    at = 'created_at',
    naming,
    withBusiness = false,
  }: Pick<ActivityPage, 'from' | 'until' | 'limit'> & {
    offset?: number;
    /** Columns that have these values. */
    only?: Readonly<Record<string, string>>;
    /** The column of their times. */
    at?: string;
    /** A column that has this somewhere in it. */
    naming?: readonly [column: string, text: string];
    /** Also those that belong to no single branch. */
    withBusiness?: boolean;
  },
): Promise<R[]> {
  const cloud = await openCloud();
  const { table, fromRow } = options.cloud ?? {};
  if (!cloud || !table || !fromRow) return [];
  const ofBusiness = cloud
    .from(table)
    .select('*')
    .match({ ...only, business_id: businessId });
  const ofBranch = withBusiness
    ? ofBusiness.or(`branch_id.eq.${branchId},branch_id.is.null`)
    : ofBusiness.eq('branch_id', branchId);
  const wanted = naming ? ofBranch.ilike(naming[0], `%${naming[1].replace(/[\\%_]/g, '\\$&')}%`) : ofBranch;
  const { data } = await wanted
    .gte(at, from || new Date(0).toISOString())
    .lte(at, until)
    .order(at, { ascending: false })
    .order('id', { ascending: false })
    .range(offset, offset + limit - 1)
    .abortSignal(AbortSignal.timeout(ANSWER_MS))
    .throwOnError();
  return data.map(fromRow);
}

export async function manyFromAfar<R extends BusinessRecord>(
  { options }: Kind<R>,
  businessId: string,
  ids: readonly string[],
): Promise<R[]> {
  const cloud = await openCloud();
  const { table, fromRow } = options.cloud ?? {};
  if (!cloud || !table || !fromRow || ids.length === 0) return [];
  const { data } = await cloud
    .from(table)
    .select('*')
    .eq('business_id', businessId)
    .in('id', [...new Set(ids)])
    .abortSignal(AbortSignal.timeout(ANSWER_MS))
    .throwOnError();
  return data.map(fromRow);
}
