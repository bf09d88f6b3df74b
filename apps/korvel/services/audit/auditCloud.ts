import { modulesOf } from '@/apps/korvel/offline/audit/activityCategory';
import type { AuditActor, AuditEvent } from '@/apps/korvel/offline/audit/types';
import type { Period } from '@/apps/korvel/offline/figures/figures';
import { tellsSince } from '@/apps/korvel/offline/notifications/notice';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { refusalOf } from '@/apps/korvel/offline/store/uploadFailures';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import type { ActivityPage } from '@/apps/korvel/services/activity/activitySource';
import { onlyWatches } from '@/apps/korvel/services/activity/recordsFromAfar';
import { openCloud } from '@/platform/cloud/openCloud';
import { startOfBusinessDay } from '@/platform/values/businessDate';

const TABLE = 'korvel_monitoring_events';
const COLUMNS =
  'id,event_key,event_type,module,action,summary,entity_type,entity_id,related_route,actor,payload,outcome,priority,device_id,created_at';

const toRow = (event: AuditEvent) => ({
  business_id: event.businessId,
  branch_id: event.branchId,
  event_key: event.id,
  event_type: event.eventType,
  module: event.module,
  action: event.action,
  summary: event.summary,
  entity_type: event.entityType,
  entity_id: event.entityId,
  related_route: event.relatedRoute ?? null,
  actor: event.actor,
  payload: {
    about: event.about,
    amount: event.amount,
    deviceLabel: event.deviceLabel,
    relatedIds: event.relatedIds,
    before: event.before,
    after: event.after,
    changedFields: event.changedFields,
    failureReason: event.failureReason,
    source: event.source,
  },
  outcome: event.outcome,
  priority: event.priority,
  device_id: event.deviceId ?? null,
  created_at: event.createdAt,
});

interface EventRow {
  event_key: string;
  event_type: string;
  module: string;
  action: string;
  summary: string;
  entity_type: string | null;
  entity_id: string | null;
  related_route: string | null;
  actor: AuditActor | null;
  payload: Partial<AuditEvent> | null;
  outcome: AuditEvent['outcome'] | null;
  priority: AuditEvent['priority'] | null;
  device_id: string | null;
  created_at: string;
}

function toEvent(row: EventRow, businessId: string, branchId: string): AuditEvent {
  const { source, before, after, changedFields, failureReason, relatedIds, ...told } = row.payload ?? {};
  const createdAt = new Date(row.created_at).toISOString();
  return {
    ...told,
    id: row.event_key,
    eventType: row.event_type,
    module: row.module,
    action: row.action,
    summary: row.summary,
    businessId,
    branchId,
    entityType: row.entity_type || 'record',
    entityId: row.entity_id || row.event_key,
    relatedRoute: row.related_route ?? undefined,
    relatedIds,
    actor: row.actor ?? {},
    deviceId: row.device_id ?? undefined,
    source: source ?? 'sync',
    outcome: row.outcome || 'success',
    priority: row.priority || 'routine',
    before,
    after,
    changedFields,
    failureReason,
    createdAt,
    updatedAt: createdAt,
    syncStatus: 'synced',
  };
}

/** All of them or none: rejects with what the cloud had against them. */
export async function sendAuditEvents(events: readonly AuditEvent[]): Promise<void> {
  const cloud = await openCloud();
  if (!cloud) throw new Error('Network request failed');
  const { error, status } = await cloud
    .from(TABLE)
    .upsert(events.map(toRow), { onConflict: 'business_id,branch_id,event_key' });
  if (error) throw refusalOf(error, status);
}

/** Letters that may bear an accent there, and whatever stands between words, may be any. */
const patternOf = (text: string): string =>
  `%${text.replace(/[aceinouy%_\\]/g, '_').replace(/[\s·]+/g, '%')}%`;

/** Answers a page of a branch's events between two times, newest first; of a search, those that may say it. Without a network there are none. */
export async function pageCloudAuditEvents(
  businessId: string,
  branchId: string,
  { from, until, categories, search, toldAs, limit, offset }: ActivityPage & { offset: number },
): Promise<AuditEvent[]> {
  const cloud = isCloudWorkspaceScope(businessId, branchId) ? await openCloud() : null;
  if (!cloud) return [];
  const since = from || new Date(0).toISOString();
  const modules = categories && modulesOf(categories);
  const signal = AbortSignal.timeout(8000);
  const eventsOf = ({ data, error }: { data: unknown; error: unknown }) =>
    error ? [] : (data as EventRow[]).map((row) => toEvent(row, businessId, branchId));
  if (search) {
    const place = { p_business_id: businessId, p_branch_id: branchId, p_from: since, p_until: until };
    const wanted = { p_modules: modules ?? null, p_texts: [search, ...toldAs].map(patternOf) };
    const some = { p_limit: limit, p_offset: offset };
    return eventsOf(
      await cloud.rpc('korvel_find_events', { ...place, ...wanted, ...some }).abortSignal(signal),
    );
  }
  const ofBranch = cloud.from(TABLE).select(COLUMNS).eq('business_id', businessId).eq('branch_id', branchId);
  return eventsOf(
    await (modules ? ofBranch.in('module', modules) : ofBranch)
      .gte('created_at', since)
      .lte('created_at', until)
      .order('created_at', { ascending: false })
      .order('id', { ascending: false })
      .range(offset, offset + limit - 1)
      .abortSignal(signal),
  );
}

/**
 * Events that protect a business, and those of people who tried to get in. The cloud has an index of them.
 */
export const OF_SECURITY: readonly string[] = ['security_setting', 'setting', 'role', 'login'];
const MOST_OF_SECURITY = 80;

/**
 * Reads the events that concern the branch's security, newest first. Rejects when the cloud can't be asked.
 */
export async function readSecurityEvents({ businessId, branchId }: BranchScope): Promise<AuditEvent[]> {
  const cloud = isCloudWorkspaceScope(businessId, branchId) ? await openCloud() : null;
  if (!cloud) return [];
  const { data } = await cloud
    .from(TABLE)
    .select(COLUMNS)
    .eq('business_id', businessId)
    .eq('branch_id', branchId)
    .in('entity_type', [...OF_SECURITY])
    .gte('created_at', tellsSince())
    .order('created_at', { ascending: false })
    .limit(MOST_OF_SECURITY)
    .abortSignal(AbortSignal.timeout(8000))
    .throwOnError();
  return (data as unknown as EventRow[]).map((row) => toEvent(row, businessId, branchId));
}

export interface TrailCounts {
  /** By module. */
  counts: Readonly<Record<string, number>>;
  /** The events of refunds and of stock, each of which has a record as well. */
  ofRecords: ReadonlyArray<Pick<AuditEvent, 'id' | 'module'>>;
}

/** How much the branch's trail tells in these days: it holds what all of its devices did. Undefined where the cloud can't be asked. */
export async function countCloudTrail(
  { businessId, branchId }: BranchScope,
  { from, until }: Period,
): Promise<TrailCounts | undefined> {
  const cloud = isCloudWorkspaceScope(businessId, branchId) ? await openCloud() : null;
  const answer = await cloud
    ?.rpc('korvel_count_events', {
      p_business_id: businessId,
      p_branch_id: branchId,
      p_from: startOfBusinessDay(from),
      p_until: startOfBusinessDay(until, 1),
      p_has_all: await onlyWatches(),
    })
    .abortSignal(AbortSignal.timeout(8000));
  return (answer?.data as TrailCounts | null | undefined) ?? undefined;
}
