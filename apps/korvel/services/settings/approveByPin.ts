import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type TypedPin, typedPinOf } from '@/apps/korvel/services/pins/sharedPin';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';

/** A PIN is asked for right before the deed that it allows. */
const GOES_WITH_MS = 60_000;
const LONGEST_MS = 5000;
const typedAt = new Map<string, number>();

export const notePinOfBranch = (branchId: string): unknown => typedAt.set(branchId, Date.now());

/**
 * The approvals of which the cloud has yet to hear, by what they are about. PINs are written nowhere: these
 * are forgotten with the app.
 */
const untold = new Map<string, object>();

/** What the cloud says to a till at which nobody has proved who they are, or whose sign-in has ended. */
const NOT_LET_IN = /^(42501|PGRST30\d)$/;

/**
 * Tells the cloud of an approval. Answers whether there was an answer. Where nobody is let in yet, the approval waits for the next one who
 * is.
 */
async function tell(about: string, asked: object): Promise<boolean> {
  const ask = async () => (await openCloud())?.rpc('korvel_approve', asked);
  const answer = await withinTime(ask(), LONGEST_MS, 'late').catch(() => undefined);
  // Without a code there was no answer.
  const isAnswered = Boolean(answer?.data || answer?.error?.code);
  if (isAnswered && !NOT_LET_IN.test(answer?.error?.code ?? '')) untold.delete(about);
  return isAnswered;
}

async function sendPin(
  branchId: string,
  about: string,
  pin: TypedPin,
  { employeeId, amount }: { employeeId?: string; amount?: number },
): Promise<void> {
  const asked = {
    p_branch_id: branchId,
    p_about: about,
    p_pin_salt: pin.salt,
    p_pin_hash: pin.hash,
    p_employee_id: employeeId,
    p_amount: amount,
  };
  untold.set(about, asked);
  await tell(about, asked);
}

async function tellAll(): Promise<void> {
  for (const [about, asked] of [...untold]) if (!(await tell(about, asked))) return;
}

let telling: Promise<void> | undefined;

/** Tells the cloud of approvals that were given without a network: they go before what they have allowed. */
export function tellApprovals(): Promise<void> {
  telling ??= tellAll().finally(() => {
    telling = undefined;
  });
  return telling;
}

/**
 * The cloud believes no device that the owner has allowed something: the PIN that was just typed for it goes there too. Without a
 * PIN, or once the app was closed before it had a network again, the owner looks at it later. `amount`: so much was allowed, and no more.
 */
export const approveByPin = (
  place: Pick<BranchScope, 'branchId'>,
  about: string,
  amount?: number,
): Promise<void> => approveTogether(place, [{ about, amount }]);

/** The same for all that one deed brings along. */
export async function approveTogether(
  { branchId }: Pick<BranchScope, 'branchId'>,
  deeds: ReadonlyArray<{ about: string; amount?: number }>,
): Promise<void> {
  const isFresh = Date.now() - (typedAt.get(branchId) ?? 0) < GOES_WITH_MS;
  const pin = isFresh && typedPinOf(branchId);
  typedAt.delete(branchId);
  if (pin) await Promise.all(deeds.map(({ about, amount }) => sendPin(branchId, about, pin, { amount })));
}

/** The same for a meal on somebody's pay, by the PIN of its `holder`: them, or the branch. */
export async function approveMeal(
  { branchId }: Pick<BranchScope, 'branchId'>,
  meal: { employeeId: string; settlementKey: string; holder: string },
): Promise<void> {
  const { employeeId, settlementKey, holder } = meal;
  const pin = typedPinOf(holder);
  if (!pin) return;
  const about = `meal ${employeeId} ${settlementKey}`;
  await sendPin(branchId, about, pin, { employeeId: holder === employeeId ? employeeId : undefined });
}
