import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Notice } from './notice';
import type {
  NotificationItemState,
  NotificationScopeState,
  NotificationStateCache,
} from './notificationStores';

/** The time for which marks are kept: by then no notice is told that they could be about. */
const KEPT_MS = 90 * 24 * 60 * 60 * 1000;

const isOf = (a: BranchScope) => (b: BranchScope) =>
  a.businessId === b.businessId && a.branchId === b.branchId;

type Marked = BranchScope & Pick<Notice, 'id' | 'createdAt'>;

export function withItemMarks(
  cache: NotificationStateCache,
  items: readonly Marked[],
  change: { read: boolean; dismissed?: boolean },
): NotificationStateCache {
  const now = new Date();
  const known = new Map(cache.states.map((state) => [state.id, state]));
  const marks = items.map(
    ({ id, businessId, branchId, createdAt }): NotificationItemState => ({
      id,
      businessId,
      branchId,
      dismissed: known.get(id)?.dismissed ?? false,
      ...change,
      updatedAt: now.toISOString(),
      itemCreatedAt: createdAt,
    }),
  );
  const changed = new Set(marks.map(({ id }) => id));
  const oldest = new Date(now.getTime() - KEPT_MS).toISOString();
  const kept = cache.states.filter(({ id, updatedAt }) => !changed.has(id) && updatedAt >= oldest);
  return { ...cache, states: [...marks, ...kept] };
}

const later = (a: string | undefined, b: string | undefined) => ((a ?? '') >= (b ?? '') ? a : b);

/** A mark only ever reaches further: an older one, from the cloud say, undoes nothing. */
export function withScopeMark(
  cache: NotificationStateCache,
  mark: NotificationScopeState,
): NotificationStateCache {
  const known = cache.scopeStates.find(isOf(mark));
  const joined: NotificationScopeState = {
    ...mark,
    readBefore: later(known?.readBefore, mark.readBefore),
    dismissedBefore: later(known?.dismissedBefore, mark.dismissedBefore),
    updatedAt: later(known?.updatedAt, mark.updatedAt) ?? mark.updatedAt,
  };
  const isKnown =
    known?.readBefore === joined.readBefore && known?.dismissedBefore === joined.dismissedBefore;
  if (isKnown) return cache;
  return { ...cache, scopeStates: [joined, ...cache.scopeStates.filter((other) => other !== known)] };
}

/** Lays the marks over the notices. */
export function mergeState<I extends Marked & { read: boolean; dismissed: boolean }>(
  items: readonly I[],
  { states, scopeStates }: NotificationStateCache,
): I[] {
  const byId = new Map(states.map((state) => [state.id, state]));
  return items.map((item) => {
    const found = byId.get(item.id);
    const own = found && (found.itemCreatedAt ?? found.updatedAt) >= item.createdAt ? found : undefined;
    const all = scopeStates.find(isOf(item));
    const isDismissed = item.createdAt <= (all?.dismissedBefore ?? '');
    const isRead = isDismissed || item.createdAt <= (all?.readBefore ?? '');
    if (own && (!all || own.updatedAt > all.updatedAt)) {
      return { ...item, read: own.read, dismissed: own.dismissed };
    }
    if (!own && !isRead) return item;
    return {
      ...item,
      read: isRead || (own?.read ?? false),
      dismissed: isDismissed || (own?.dismissed ?? false),
    };
  });
}
