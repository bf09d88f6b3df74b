import {
  type PinSecurityEvent,
  pinSecurityEvents,
  type VoidAuditRecord,
  voidAudit,
} from '@/apps/korvel/offline/settings/voidAuditRecords';
import { type Together, within, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { randomLetters } from '@/platform/values/randomLetters';

export type VoidEntry = Omit<VoidAuditRecord, 'id' | 'updatedAt' | 'syncStatus' | 'businessId' | 'branchId'> &
  Partial<BranchScope>;

/** The attempts for each sale, since the app was started. */
const attempts = new Map<string, { count: number; firstAt: string }>();

async function scopeOf(given: Partial<BranchScope> = {}): Promise<BranchScope> {
  const { businessId, branchId } =
    given.businessId && given.branchId ? given : ((await getKorvelSession()) ?? {});
  if (!businessId || !branchId) throw new Error('Open a branch before voiding its sales.');
  return { businessId, branchId };
}

const newId = (prefix: string) => `${prefix}-${Date.now()}-${randomLetters(4)}`;

const NEWEST = 500;

/** Every void of a sale, and whoever guessed at the PIN for it. */
export const voidAuditService = {
  /** A void that is recorded once more stays one entry. `joined` stores it with the void itself. */
  async recordVoid(entry: VoidEntry, joined?: Together): Promise<VoidAuditRecord> {
    const scope = await scopeOf(entry);
    attempts.delete(entry.transactionId);
    return within(joined, async (together) => {
      const ofSale = { where: 'sale = ?', params: [entry.transactionId] };
      const [known] = await voidAudit.find(scope, ofSale, together);
      if (known) return known;
      const open = await pinSecurityEvents.find(
        scope,
        { where: 'sale = ? AND resolved = 0', params: [entry.transactionId] },
        together,
      );
      const resolved = open.map((event) => ({ ...event, resolved: true, resolvedAt: entry.timestamp }));
      await pinSecurityEvents.save(resolved, together);
      const record: VoidAuditRecord = {
        ...entry,
        ...scope,
        id: newId('vaud'),
        syncStatus: 'pending',
        updatedAt: entry.timestamp,
      };
      await voidAudit.save([record], together);
      return record;
    });
  },

  /** Answers how often the PIN was wrong for this sale. */
  async recordFailedAttempt(
    transactionId: string,
    transactionNumber: string,
    threshold = 3,
  ): Promise<number> {
    const now = new Date().toISOString();
    const { count, firstAt } = attempts.get(transactionId) ?? { count: 0, firstAt: now };
    const failedAttempts = count + 1;
    attempts.set(transactionId, { count: failedAttempts, firstAt });
    if (failedAttempts < threshold) return failedAttempts;
    const scope = await scopeOf();
    await writeTogether(async (together) => {
      const open = await pinSecurityEvents.find(
        scope,
        { where: 'sale = ? AND resolved = 0', params: [transactionId] },
        together,
      );
      const event: PinSecurityEvent = {
        ...scope,
        id: newId('psec'),
        transactionId,
        transactionNumber,
        failedAttempts,
        firstAttemptAt: firstAt,
        resolved: false,
        syncStatus: 'pending',
        updatedAt: now,
      };
      const changed = open.length > 0 ? open.map((known) => ({ ...known, failedAttempts })) : [event];
      await pinSecurityEvents.save(changed, together);
    });
    return failedAttempts;
  },

  /** Newest first. */
  listVoids: async (scope?: BranchScope): Promise<VoidAuditRecord[]> =>
    voidAudit.find(await scopeOf(scope), { order: 'voided_at DESC, id DESC', limit: NEWEST }),

  /** Newest first. */
  listSecurityEvents: async (scope?: BranchScope): Promise<PinSecurityEvent[]> =>
    pinSecurityEvents.find(await scopeOf(scope), { order: 'first_attempt_at DESC, id DESC', limit: NEWEST }),
};
