import { categoryOfModule } from '@/apps/korvel/offline/audit/activityCategory';
import type { AuditEvent } from '@/apps/korvel/offline/audit/types';
import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import { joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

const { green, red, orange, blue } = activityColors;

/** "review_remittance" is a name for programs: the summary says the same in words. */
const isWords = (action: string) => !/^[a-z]\w*$/.test(action);

const textOf = (facts: unknown, name: string): string | undefined => {
  const value = (facts as Readonly<Record<string, unknown>> | undefined)?.[name];
  return typeof value === 'string' && value ? value : undefined;
};

/** Events of a sale are about its receipt. */
const OF_SALES = ['transaction', 'refund'];

function colorOf({ eventType, priority }: AuditEvent): string {
  if (/(deleted|archived|removed|disabled|voided|cancelled|terminated)$/.test(eventType)) return red;
  if (/(created|added|enabled|paid|received|approved)$/.test(eventType)) return green;
  return priority === 'critical' ? orange : blue;
}

/** Events that are about our own words, such as a setting. All others begin with a name that somebody has given. */
const IN_OUR_WORDS = ['setting', 'settings', 'security_setting', 'owner_pin', 'login', 'role', 'remittance'];
const IN_THEIR_WORDS = ['expense', 'bill', 'cash_movement'];

function typedIn({ about = '', entityType, actor }: AuditEvent): string[] {
  const facts = about.split(' · ');
  const own = IN_THEIR_WORDS.includes(entityType) ? facts : facts.slice(0, 1);
  return [...(IN_OUR_WORDS.includes(entityType) ? [] : own), ...(actor?.name ? [actor.name] : [])];
}

/** An entry of the trail, as people read it. */
export function mutationActivity(event: AuditEvent): ActivityEvent {
  const { summary, action, about, amount, actor, after, deviceLabel, entityType } = event;
  const hasFailed = event.outcome !== 'success';
  return {
    id: event.id,
    type: event.eventType === 'sale.voided' ? 'void' : event.eventType,
    category: categoryOfModule(event.module),
    title: summary,
    description: joined(
      about,
      amount !== undefined && formatPeso(amount),
      action !== summary && isWords(action) && action,
      actor?.name || actor?.email,
      hasFailed && event.failureReason,
    ),
    typed: typedIn(event),
    color: hasFailed ? red : colorOf(event),
    hasFailed,
    createdAt: event.createdAt,
    sourceId: event.entityId,
    meta: {
      receiptNo: OF_SALES.includes(entityType) ? about : undefined,
      amount,
      reason: event.failureReason ?? textOf(after, 'reason'),
      authorizedBy: textOf(after, 'authorizedBy'),
      device: deviceLabel,
    },
  };
}
