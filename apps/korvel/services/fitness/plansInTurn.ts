import {
  type FitnessEntitlement,
  fitnessEntitlements,
  standingOf,
} from '@/apps/korvel/offline/fitness/entitlementRecords';
import { lastDay, PLAN_TIMES } from '@/apps/korvel/offline/fitness/planTime';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { dayAfter, philippineBusinessDate } from '@/platform/values/businessDate';

type Plan = FitnessEntitlement;
export type PlanStanding = Pick<Plan, 'startsAt'> & ReturnType<typeof standingOf>;

const givesBack = ({ kind }: Plan['changes'][number]) => kind === 'returned' || kind === 'cancelled';

/** Answers until when a plan was theirs: as it was sold, or until the day before it was given back. */
function heldUntil(plan: Plan): string {
  const back = plan.changes.filter(givesBack).at(-1);
  const whole = standingOf({ ...plan, changes: plan.changes.filter((change) => !givesBack(change)) });
  const before = back && dayAfter(philippineBusinessDate(back.at), -1);
  return [whole.expiresAt ?? '', before ?? ''].sort()[0] ?? '';
}

const WORDS_OF_TIME =
  /\b(daily|weekly|monthly|quarterly|yearly|annual|day|week|month|year|pass|membership|plan)s?\b/g;

/** "Weekly Pass" and "Monthly Membership" open the same door, "Boxing Monthly" another. */
const doorOf = ({ planName }: Plan) =>
  planName.toLowerCase().replace(WORDS_OF_TIME, '').replace(/\W+/g, ' ').trim();

const lengthOf = ({ sold }: Plan) => PLAN_TIMES.indexOf(sold?.unit ?? '');

/** A week that was bought before the month is used up first. A week that is bought beside a year is for now. */
const waitsFor = (plan: Plan, before: Plan): boolean =>
  plan.kind === before.kind &&
  (plan.planName === before.planName ||
    (lengthOf(before) >= 0 && lengthOf(before) < lengthOf(plan) && doorOf(before) === doorOf(plan)));

/**
 * Works out the times that members have bought. Each of a plan begins when the one before is over: a member
 * who renews early loses no day, also where two desks that were apart sold it, and nobody waits for a time
 * that was taken back.
 */
function inTurn(plans: readonly Plan[]): Map<string, PlanStanding> {
  const standings = new Map<string, PlanStanding>();
  const taken = new Map<string, Array<{ plan: Plan; until: string }>>();
  const inOrder = [...plans].sort(
    (one, other) => one.createdAt.localeCompare(other.createdAt) || one.id.localeCompare(other.id),
  );
  for (const plan of inOrder) {
    const { sold, customerId } = plan;
    const theirs = taken.get(customerId) ?? [];
    const before = theirs.flatMap((other) => (waitsFor(plan, other.plan) ? other.until : []));
    const last = before.sort().at(-1) ?? '';
    const bought = philippineBusinessDate(plan.createdAt);
    const startsAt = !sold?.unit ? plan.startsAt : last < bought ? bought : dayAfter(last, 1);
    const expiresAt = sold?.unit ? lastDay(startsAt, sold.unit, sold.count) : plan.expiresAt;
    const dated = { ...plan, startsAt, expiresAt };
    const standing = standingOf(dated);
    standings.set(plan.id, { startsAt: standing.begunAnew ?? startsAt, ...standing });
    const held = standing.status === 'cancelled' ? '' : (standing.expiresAt ?? '');
    const until = [held, heldUntil(dated)].sort().at(-1) ?? '';
    taken.set(customerId, [...theirs, { plan, until }]);
  }
  return standings;
}

/** How each of these stands, beside what else their members have bought. */
export async function standingsOf(
  { businessId, branchId }: BranchScope,
  plans: readonly Plan[],
  together?: Together,
): Promise<Map<string, PlanStanding>> {
  const timed = plans.filter(({ sold }) => sold?.unit);
  const people = [...new Set(timed.map(({ customerId }) => customerId))];
  const known = new Set(plans.map(({ id }) => id));
  const first = timed.map(({ createdAt }) => createdAt).sort()[0];
  // Plans of all the years are not read: what was over long before holds up nobody, even if two desks had
  // sold the same year.
  const since = first && dayAfter(philippineBusinessDate(first), -400);
  const theirs =
    since === undefined
      ? []
      : await fitnessEntitlements.find(
          { businessId, branchId },
          {
            where: `customer IN (${people.map(() => '?').join()}) AND kind = 'membership' AND expires >= ?`,
            params: [...people, since],
          },
          together,
        );
  return inTurn([...plans, ...theirs.filter(({ id }) => !known.has(id))]);
}
