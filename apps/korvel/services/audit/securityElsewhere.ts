import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEvent } from '@/apps/korvel/offline/audit/types';
import type { Notice, NoticeSource } from '@/apps/korvel/offline/notifications/notice';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { joined } from '@/platform/values/filledText';
import { readSecurityEvents } from './auditCloud';

/** Several sources ask at the same moment. */
const SHARED_MS = 10_000;
let last: { of: string; at: number; answer: Promise<AuditEvent[]> } | undefined;

cacheAsideService.subscribe(['security'], () => {
  last = undefined;
});

async function read(branch: BranchScope): Promise<AuditEvent[]> {
  const events = await readSecurityEvents(branch);
  const ids = events.map(({ id }) => id);
  const own = new Set((await auditEvents.getMany(branch, ids)).map(({ id }) => id));
  return events.filter(({ id }) => !own.has(id));
}

function securityElsewhere(branch: BranchScope): Promise<AuditEvent[]> {
  const of = `${branch.businessId}:${branch.branchId}`;
  if (last?.of !== of || Math.abs(Date.now() - last.at) > SHARED_MS) {
    last = { of, at: Date.now(), answer: read(branch) };
  }
  return last.answer;
}

/** "security:security-audit-x": its record is on the device that made it. */
export const recordIdOf = ({ id }: AuditEvent): string => id.slice(id.indexOf(':') + 1);

/** The same as a source tells of this device, of the branch's others: the trail in the cloud holds what they did. */
export const elsewhere = (
  { for: rights }: NoticeSource,
  entityType: string,
  tell: (events: readonly AuditEvent[]) => readonly Notice[],
): NoticeSource => ({
  for: rights,
  // It doesn't listen for news of notices: each sale brings some, and changes nothing here. Without a line over which the cloud
  // announces such events, it is asked again after a while.
  domains: ['security'],
  isRemote: true,
  async list(branch) {
    const events = (await securityElsewhere(branch)).filter((event) => event.entityType === entityType);
    return tell(events);
  },
});

export const doneBy = ({ actor, deviceLabel }: AuditEvent): string =>
  joined(actor.name ?? actor.email, deviceLabel) || 'Another device';
