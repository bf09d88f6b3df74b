import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { takesCode } from '@/apps/korvel/offline/pos/paymentMethods';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

/**
 * What the cloud has used up for a sale that is not stored yet: a reward with its points, or the gift cards and store credit that pay
 * the sale. Another attempt at it has them still; once the till goes on without them, the customer has them back.
 */
export interface UsedAhead extends BranchScope {
  /** The key of the sale, or its id, or that of the order. */
  usedFor: string;
  /** The reward's code. Absent: the codes that pay the sale. */
  claimCode?: string;
}

/** The app may close before the next sale. */
const uses = createJsonStore<readonly UsedAhead[]>({
  key: 'korvel.pos.usedAhead.v1',
  defaults: () => [],
  owner: 'installation',
  withoutBranch: (all, { branchId }) => all.filter((use) => use.branchId !== branchId),
});

const isSame = (a: UsedAhead, b: UsedAhead) => a.claimCode === b.claimCode && a.usedFor === b.usedFor;

const without = (all: readonly UsedAhead[], isGone: (use: UsedAhead) => boolean) =>
  all.some(isGone) ? all.filter((use) => !isGone(use)) : all;

export const usesAhead = async ({ branchId }: BranchScope): Promise<UsedAhead[]> =>
  (await uses.load()).filter((use) => use.branchId === branchId);

/** What is on its way back to the customer, by the use. */
const givingBack = new Map<string, Promise<void>>();
const nameOf = ({ usedFor, claimCode = '' }: UsedAhead) => `${usedFor} ${claimCode}`;

/** Has to be kept before the cloud is asked: its answer may come after the app has closed. */
export async function noteUse({ businessId, branchId, usedFor, claimCode }: UsedAhead): Promise<void> {
  const use = { businessId, branchId, usedFor, claimCode };
  // Heard later than what comes now, it would give back what pays this time.
  await givingBack.get(nameOf(use));
  await uses.update((all) => (all.some((other) => isSame(other, use)) ? all : [...all, use]));
}

export const forgetUses = (isSettled: (use: UsedAhead) => boolean) =>
  uses.update((all) => without(all, isSettled));

/** The app may have closed right after it had stored the sale. */
async function isStored({ businessId, branchId, usedFor, claimCode }: UsedAhead): Promise<boolean> {
  const named = { where: '(settlement = ? OR id = ?)', params: [usedFor, usedFor], limit: 1 };
  const [sale] = await salesLedger.find({ businessId }, named);
  if (!claimCode) return sale?.payments.some(({ method }) => takesCode(method)) ?? false;
  const order = await orders.get({ businessId, branchId }, usedFor);
  const given = [
    ...(sale?.items ?? []),
    ...(sale?.additionalCharges ?? []),
    ...(sale?.rewardClaim ? [sale.rewardClaim] : []),
    ...(order?.lines ?? []).map((line) => line.charge ?? line),
  ];
  return given.some((line) => line.claimCode === claimCode);
}

/** Gives back what was used for nothing. Nobody waits for it, and without a network it is tried again with the next sale. */
export function giveBack(left: readonly UsedAhead[], free: (use: UsedAhead) => Promise<unknown>): void {
  for (const use of left) {
    const name = nameOf(use);
    if (givingBack.has(name)) continue;
    const giving = async () => {
      if (!(await isStored(use))) await free(use);
      await forgetUses((other) => isSame(other, use));
    };
    givingBack.set(
      name,
      giving()
        .catch(() => undefined)
        .finally(() => givingBack.delete(name)),
    );
  }
}
