import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import { aboutRemittance, unexplainedOf } from '@/apps/korvel/offline/cash/cashRules';
import type { Remittance, RemittanceReviewDecision } from '@/apps/korvel/offline/cash/types';
import { employeeById } from '@/apps/korvel/offline/employees/employeeCache';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { carryOut, type Deed } from '@/apps/korvel/services/session/rights/carryOut';
import { refuseOwnMatter } from '@/apps/korvel/services/session/rights/refuseOwnMatter';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import './varianceCharges';
import { oweShortage } from '@/apps/korvel/offline/payroll/payDebts';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { chargedEmployee } from './cashAdvances';
import './varianceSpending';
import { postApprovedRemittanceVarianceLedgers } from './varianceLedgers';

export interface RemittanceReview {
  decision: RemittanceReviewDecision;
  /** Whose pay a shortage is deducted from. */
  payrollEmployeeId?: string;
}

const REASONS: Record<RemittanceReviewDecision, string> = {
  approve_no_deduction: '',
  approve_payroll_deduction: 'Approved payroll deduction for remittance shortage.',
  disapprove_no_remittance: 'No remittance was made.',
};

const SUMMARIES: Record<RemittanceReviewDecision, (cashier: string) => string> = {
  approve_no_deduction: (cashier) => `Remittance approved for ${cashier} with no payroll deduction.`,
  approve_payroll_deduction: (cashier) => `Remittance approved for ${cashier} with a payroll deduction.`,
  disapprove_no_remittance: (cashier) => `Remittance disapproved for ${cashier}; no remittance was made.`,
};

export const canBeDecided = ({ status }: Pick<Remittance, 'status'>): boolean =>
  status === 'pending_owner_approval' || status === 'needs_review';

/**
 * Answers how much of a shortage can be deducted from somebody's pay. The parts that were explained are
 * charged to somebody else, were a cost of the business, or lie in another account.
 */
export function chargeableShortage({
  difference,
  varianceItems,
}: Pick<Remittance, 'difference' | 'varianceItems'>): number {
  if (difference >= 0) return 0;
  return Math.max(
    0,
    unexplainedOf(
      difference,
      varianceItems.filter(({ type }) => type !== 'unresolved_shortage'),
    ),
  );
}

const OWN_COUNT = 'Somebody else has to decide about a difference in your own count.';

/**
 * Answers why somebody else has to decide about a difference. People who lead a branch may have taken what is missing: about their
 * own count somebody above them decides.
 */
export async function refuseOwnDifference(
  session: KorvelSession,
  { difference, shift: { cashierId } }: Pick<Remittance, 'difference' | 'shift'>,
  together: Together,
): Promise<string | undefined> {
  if (difference === 0 || !cashierId || session.role === 'owner_monitor') return undefined;
  const counted = (await employeeById(cashierId, together)) ?? { id: cashierId };
  return refuseOwnMatter(session, counted, OWN_COUNT, together);
}

async function findPayee(branch: Remittance, id: string | undefined, together: Together): Promise<string> {
  const employee = await chargedEmployee(branch, id, together);
  if (!employee) {
    throw new UserActionError('Select the employee whose payroll will receive this shortage deduction.');
  }
  return employee.id;
}

/** Decides about a hand-over, once: approved, its explained parts are booked; disapproved, its cash is still in the drawer. */
export async function reviewRemittance(
  businessId: string,
  remittanceId: string,
  { decision, payrollEmployeeId }: RemittanceReview,
  whole?: Together,
): Promise<Remittance> {
  const isApproval = decision !== 'disapprove_no_remittance';
  const reason = REASONS[decision];
  const mayCharge = (await whoMay('credit.manage', 'credit.edit', 'pos.use')) !== undefined;

  const deed: Deed<{ before: Remittance['status']; reviewed: Remittance }> = {
    right: 'remittance.approve',
    async work(session, together) {
      const { userId } = session;
      const remittance = await remittances.get({ businessId }, remittanceId, together);
      if (!remittance) throw new UserActionError('Remittance was not found.');
      if (!canBeDecided(remittance)) {
        throw new UserActionError('Only remittances waiting for owner review can be decided.');
      }
      const refusal = await refuseOwnDifference(session, remittance, together);
      if (refusal) throw new UserActionError(refusal);
      // Such a phone knows no customer's account, and the cloud would take no charge from it.
      if (
        isApproval &&
        !mayCharge &&
        remittance.varianceItems.some(({ type }) => type === 'customer_utang')
      ) {
        throw new UserActionError(
          'A part of this is charged to a customer: approve it on a device of the branch.',
        );
      }
      const at = new Date().toISOString();
      let decided: Remittance = {
        ...remittance,
        status: isApproval ? 'approved' : 'rejected',
        reviewDecision: decision,
        ...(isApproval
          ? { approvedAt: at, approvedBy: userId }
          : { rejectedAt: at, rejectedBy: userId, rejectionReason: reason }),
        varianceItems: remittance.varianceItems.map((item) => ({
          ...item,
          postingStatus: isApproval ? item.postingStatus : 'rejected',
        })),
      };
      if (isApproval) {
        decided.varianceItems = await postApprovedRemittanceVarianceLedgers(decided, together);
      }
      if (decision === 'approve_payroll_deduction') {
        const amount = chargeableShortage(remittance);
        if (amount === 0) {
          throw new UserActionError('Payroll deduction is available only for a recorded cash shortage.');
        }
        const employeeId = await findPayee(remittance, payrollEmployeeId, together);
        const shortage = { remittance: decided, employeeId, amount, ownerId: userId };
        decided = {
          ...decided,
          payrollDeductionScheduleId: await oweShortage(shortage, together),
          payrollDeductionEmployeeId: employeeId,
          payrollDeductionDescription: reason,
          payrollDeductionPaymentStatus: 'pending',
        };
      }
      const [saved = decided] = await remittances.save([decided], together);
      return { before: remittance.status, reviewed: saved };
    },
    event({ before, reviewed }) {
      const { branchId, shift, status, payrollDeductionScheduleId } = reviewed;
      return {
        about: aboutRemittance(reviewed),
        amount: reviewed.actualRemittance,
        eventType: `remittance.${decision}`,
        module: 'payment',
        action: 'review_remittance',
        summary: SUMMARIES[decision](shift.cashierName ?? 'the cashier'),
        businessId,
        branchId,
        entityType: 'remittance',
        entityId: remittanceId,
        relatedRoute: `/korvel/cash?tab=remittance-history&highlight=${remittanceId}`,
        relatedIds: { employeeId: shift.cashierId, payrollDeductionScheduleId },
        priority: 'critical',
        outcome: isApproval ? 'success' : 'rejected',
        before: { status: before },
        after: {
          status,
          reviewDecision: decision,
          payrollDeductionScheduleId,
          description: reason || undefined,
        },
        changedFields: ['status', 'reviewDecision'],
      };
    },
  };
  const { reviewed } = await carryOut(deed, whole);
  requestOperationalSync('remittance');
  return reviewed;
}
