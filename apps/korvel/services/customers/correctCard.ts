import { collectedBy, programEnrollments } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { ProgramEnrollment, ProgramKind } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { addEntry } from './loyaltyService';
import { nameInTrail } from './nameInTrail';
import { isSampleCard } from './sampleCards';

// These functions are for what staff put right on a customer's card by hand. Points and stamps of sales come
// with the sales.

/** Points need no card: they hold in the whole business. */
export interface CorrectedCard extends BranchScope {
  id?: string;
  customerId: string;
  customerName: string;
  kind: ProgramKind;
  programId?: string;
}

const place = { module: 'Customers', relatedRoute: '/korvel/customers', priority: 'important' as const };

/**
 * Adds something to a card by hand, or takes it off. To give something is to give the shop's money away;
 * taking back needs less. Answers what is on the card then.
 */
export async function adjustValue(card: CorrectedCard, delta: number, note = ''): Promise<number> {
  if (card.id && isSampleCard(card.id)) {
    throw new UserActionError('Sync this customer card before changing it.');
  }
  const { businessId, branchId, customerId } = card;
  const pointsDelta = Math.trunc(delta);
  const isPunch = card.kind === 'punch';
  const programId = isPunch ? card.programId : undefined;
  const reason = note.trim() || 'Manual customer card adjustment';
  const { after } = await carryOut({
    right: pointsDelta > 0 ? 'membership.manage' : 'loyalty.manage',
    async work({ userId: createdBy }, together) {
      const held = await collectedBy(businessId, [customerId], programId, together);
      const before = held.get(customerId) ?? 0;
      if (pointsDelta === 0) return { before, after: before };
      if (before + pointsDelta < 0) {
        throw new UserActionError('Customer does not have enough loyalty points.');
      }
      const action = pointsDelta > 0 ? 'earned' : 'redeemed';
      const entry = {
        businessId,
        branchId,
        customerId,
        programId,
        action,
        pointsDelta,
        reason,
        createdBy,
      } as const;
      await addEntry({ ...entry, id: newUuid() }, together);
      return { before, after: before + pointsDelta };
    },
    event({ before, after: now }, session) {
      if (now === before) return undefined;
      const count = Math.abs(pointsDelta);
      const direction = pointsDelta > 0 ? 'added to' : 'removed from';
      const field = isPunch ? 'currentValue' : 'points';
      const what = isPunch ? (count === 1 ? 'punch' : 'punches') : count === 1 ? 'point' : 'points';
      return {
        ...place,
        businessId,
        branchId,
        eventType: isPunch ? 'customer.punch_added' : 'customer.points_added',
        action: `Manual ${isPunch ? 'punch' : 'points'} ${pointsDelta > 0 ? 'added' : 'removed'}`,
        summary: `${count} ${what} ${direction} ${nameInTrail(card, session)}.`,
        entityType: isPunch ? 'customer_program_enrollment' : 'customer',
        entityId: (isPunch && card.id) || customerId,
        relatedIds: { customerId, ...(programId && { programId }) },
        before: { [field]: before },
        after: { [field]: now },
        changedFields: [field],
      };
    },
  });
  requestOperationalSync('loyalty');
  return after;
}

export async function setCardExpiry(
  { id = '', ...card }: CorrectedCard,
  expiresAt: string,
): Promise<ProgramEnrollment> {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(expiresAt)) {
    throw new UserActionError('Choose a valid membership expiry date.');
  }
  if (isSampleCard(id)) throw new UserActionError('Sync this customer card before changing it.');
  const { businessId, branchId, customerId, programId = '' } = card;
  const { saved } = await carryOut({
    right: 'loyalty.manage',
    async work(_, together) {
      const known = await programEnrollments.get({ businessId }, id, together);
      if (!known) throw new UserActionError('This customer card is no longer there.');
      // More time costs what a membership does.
      if (expiresAt > (known.expiresAt ?? '')) await requireRight('membership.manage');
      // Somebody who gets more time is a member again.
      const status = known.status === 'expired' ? ('active' as const) : known.status;
      const next = { ...known, status, expiresAt };
      return { before: known.expiresAt, saved: (await programEnrollments.save([next], together))[0] ?? next };
    },
    event: ({ before }, session) => ({
      ...place,
      businessId,
      branchId,
      eventType: 'customer.membership_expiry_changed',
      action: 'Membership expiry changed',
      summary: `Membership expiry updated for ${nameInTrail(card, session)}.`,
      entityType: 'customer_program_enrollment',
      entityId: id,
      relatedIds: { customerId, programId },
      before: { expiresAt: before },
      after: { expiresAt },
      changedFields: ['expiresAt'],
    }),
  });
  requestOperationalSync('loyalty');
  return saved;
}

/** "3 points added.", as the card's own line says it. */
export const correctionText = (kind: ProgramKind, delta: number): string => {
  const count = Math.abs(delta);
  if (kind !== 'punch')
    return fillText(count === 1 ? '{count} point added.' : '{count} points added.', { count });
  const [one, many] =
    delta > 0
      ? ['{count} punch added.', '{count} punches added.']
      : ['{count} punch removed.', '{count} punches removed.'];
  return fillText(count === 1 ? one : many, { count });
};
