/*
 * Creates gym customers and sells each of them one entitlement, as long as the branch has no
 * active one yet. A row of the table holds the customer, the plan and how long it still runs; the
 * customer is created first because the entitlement needs that id.
 */
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import {
  createFitnessEntitlement,
  fitnessEntitlementStatusCounts,
  type NewEntitlement,
} from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { updateFitnessEntitlement } from '@/apps/korvel/services/fitness/gymDoor';
import { businessDateIn } from '@/platform/values/businessDate';

/**
 * Days count from today to the end of the plan, and may be negative. Uses is left out for
 * memberships, which then pass undefined.
 */
type Sold = [name: string, plan: string, kind: NewEntitlement['kind'], days: number, uses?: number];
/**
 * The plan that ended four days ago and the one with 0 uses stand among plans that still run.
 * Every name holds the letters "jun", whatever the case.
 */
const MEMBERS: readonly Sold[] = [
  ['Junie Reyes', 'Trainer Session 5', 'trainer_session', 20, 0],
  ['June Aquino', 'Annual membership', 'membership', 220],
  ['Arjun Lim', 'Monthly Unlimited', 'membership', -4],
  ['Ana Junio', 'Zumba 10', 'class_pack', 66, 6],
  ['Junel Ramos', 'Monthly Unlimited', 'membership', 19],
  ['Jun-jun Dela Cruz', 'Boxing 10', 'class_pack', 37, 4],
];

/** Adds people who come to a gym: some may come in, and some may not. */
export async function trainSome(branch: BranchScope): Promise<void> {
  if ((await fitnessEntitlementStatusCounts(branch)).active > 0) return;
  for (const [customerName, planName, kind, days, includedUses] of MEMBERS) {
    const { id: customerId } = await customerService.createCustomer({ ...branch, customerName });
    const { id: entitlementId } = await createFitnessEntitlement({
      ...branch,
      customerId,
      customerName,
      kind,
      planName,
      includedUses,
      startsAt: businessDateIn(-30),
      expiresAt: businessDateIn(days),
    });
    // Only the plan with 220 days passes this limit, so exactly one is frozen. Another long plan
    // in the table would be frozen as well.
    if (days > 100) await updateFitnessEntitlement({ ...branch, entitlementId, action: 'freeze' });
  }
}
