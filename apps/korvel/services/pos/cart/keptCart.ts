import { settledKeysAmong } from '@/apps/korvel/offline/sales/salesLedger';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isLetGo } from '@/apps/korvel/services/session/accounts/localAccounts';
import { webPage } from '@/platform/page/webPage';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import type { PosLocalState } from './posLocalState';
import { depositKeyOf } from './transactionDraft';

interface KeptCart {
  businessId: string;
  /** Absent: kept before branches had carts of their own. */
  branchId?: string;
  /** Who stood at the till. */
  by?: Pick<KorvelSession, 'userId' | 'email' | 'businessId' | 'role'>;
  state: PosLocalState;
}
/** One of each branch: an owner who goes on in another sells other goods there. */
type KeptCarts = readonly KeptCart[];

/** The cart as it was a moment ago: phones end apps without asking, and batteries, crashes and reloads do, too. */
const stored = createJsonStore<KeptCarts>({
  key: 'korvel.pos.activeCart.v1',
  defaults: () => [],
  normalize: (value) => (Array.isArray(value) ? value : value ? [value as KeptCart] : []),
  // The cart belongs to this device, where its customer stands now. One from a backup was paid since, and
  // whoever paid for it again would get no receipt.
  owner: 'installation',
  withoutBranch: () => [],
});

const PLACE = 'korvel.pos.cartKeeper';
/** This tab has it: whoever waits for it here waits for a screen that is being closed. */
let isHeldHere = false;
/** Whether another tab had it when this one came: a screen may open its cart twice until it knows its business. */
let wasOthers: Promise<boolean> | undefined;

/** Kept in the storage of the tab that has the place on the disk: it still is there after a reload. */
const HAD_PLACE = 'korvel.pos.hadCart';
/** Kept in the storage of all tabs: a tab that was loaded anew asks for its place. */
const ASKS_BACK = 'korvel.pos.asksForCart';
const RELOAD_MS = 6000;
const LOOKS_EVERY_MS = 100;
const GIVEN_BACK_MS = 3000;

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** The tab that had the place may only be loading anew: its customer still stands there. */
async function isAskedBack(): Promise<boolean> {
  for (let waited = 0; waited < RELOAD_MS; waited += LOOKS_EVERY_MS) {
    if (webPage?.readLocalStorage(ASKS_BACK)) return true;
    await pause(LOOKS_EVERY_MS);
  }
  return false;
}

const SERVED_WITHIN_MS = 15 * 60_000;
const CHANGE_GIVEN_MS = 10_000;
const CUSTOMER_MS = 1000;

/** Done once whoever is being served here has paid and has their change, or has gone long since. */
export async function customerServed({ businessId, branchId }: BranchScope): Promise<void> {
  const draftNow = async () => {
    const carts = await stored.latest();
    return carts.find((kept) => kept.businessId === businessId && kept.branchId === branchId)?.state
      .activeDraftId;
  };
  const served = await draftNow();
  if (!served) return;
  for (let waited = 0; waited < SERVED_WITHIN_MS && (await draftNow()) === served; waited += CUSTOMER_MS) {
    await pause(CUSTOMER_MS);
  }
  await pause(CHANGE_GIVEN_MS);
}

/**
 * Whether the cart is of somebody who was let go in the middle of a sale: the person who stands here now
 * knows nothing of its customers.
 */
async function isOfSomebodyGone({ by }: KeptCart): Promise<boolean> {
  if (!by || by.userId === (await loadVerifiedKorvelSession())?.userId) return false;
  return isLetGo(by);
}

/** The carts of a second tab, whose till was left for another screen: its customer still stands there. */
let leftHere: KeptCarts = [];

/**
 * The place where a cart outlives its screen. On the disk there is one: a second tab of the browser waits for the first to
 * close, or both would sell the same cart. Until then it remembers its own.
 */
export function openCartKeeper(
  { businessId, branchId }: Pick<KeptCart, 'businessId' | 'branchId'>,
  takeOver: (state: PosLocalState, isOfSomebodyGone: boolean) => Promise<void>,
) {
  let by: KeptCart['by'];
  // The person is read now: by the time that the screen closes, they may be out.
  void loadVerifiedKorvelSession()
    .then((session) => {
      by = session ?? undefined;
    })
    .catch(() => undefined);
  const isOwn = (kept: KeptCart) =>
    kept.businessId === businessId && (kept.branchId ?? branchId) === (branchId ?? kept.branchId);
  const others = (carts: KeptCarts) => carts.filter((kept) => !isOwn(kept));
  let isMine = false;
  let isLeft = false;
  let release: () => void = () => undefined;
  const closed = new Promise<void>((resolve) => {
    release = resolve;
  });

  async function takeOverFrom(carts: KeptCarts) {
    const kept = carts.find(isOwn);
    if (!kept) return;
    const key = kept.state.activeSettlementIdempotencyKey;
    // Ended between the settlement and the receipt: the sale is there, so the cart must not be.
    if (!key || (await settledKeysAmong([key, depositKeyOf(key)])).size === 0) {
      const isGone = await isOfSomebodyGone(kept).catch(() => false);
      await takeOver(kept.state, isGone);
      if (!isGone) return;
    }
    if (carts === leftHere) leftHere = others(leftHere);
    else await stored.update(others);
  }
  const takenOverHere = takeOverFrom(leftHere).catch(() => undefined);

  let tellRestored: () => void = () => undefined;
  const restored = new Promise<void>((resolve) => {
    tellRestored = resolve;
  });
  const hadPlace = webPage?.readTabStorage(HAD_PLACE) === '1';
  if (hadPlace) webPage?.writeLocalStorage(ASKS_BACK, '1');
  const takePlace = async (): Promise<void> => {
    if (!isHeldHere && !hadPlace) wasOthers ??= keyValueStore.isLocked(PLACE).catch(() => false);
    const isOthers = !isHeldHere && !hadPlace && (await wasOthers);
    const isGivenBack = await keyValueStore.withLock(PLACE, async () => {
      if (hadPlace) webPage?.removeLocalStorage(ASKS_BACK);
      // If this tab's turn comes after its screen was left, the cart is for the one that is open.
      if (!isLeft && isOthers && (await isAskedBack())) return true;
      wasOthers = undefined;
      if (isLeft) return false;
      isHeldHere = true;
      webPage?.writeTabStorage(HAD_PLACE, '1');
      await takenOverHere;
      await stored
        .latest()
        .then(takeOverFrom)
        .catch(() => undefined);
      isMine = true;
      tellRestored();
      await closed;
      isMine = false;
      isHeldHere = false;
      return false;
    });
    if (!isGivenBack) return;
    // Behind the other one, whose screen may open its cart twice until it knows its business.
    await pause(GIVEN_BACK_MS);
    await takePlace();
  };
  void takePlace();

  return {
    /** The cart of before is back. Never, as long as another tab has it. */
    restored,
    async keep(state: PosLocalState): Promise<void> {
      const after = (carts: KeptCarts): KeptCarts => {
        const kept = carts.find(isOwn);
        if (kept ? kept.state === state && kept.by?.userId === by?.userId : state.cart.length === 0)
          return carts;
        if (state.cart.length === 0) return others(carts);
        const who = by && { userId: by.userId, email: by.email, businessId: by.businessId, role: by.role };
        return [...others(carts), { businessId, branchId, by: who, state }];
      };
      leftHere = isMine ? others(leftHere) : after(leftHere);
      if (isMine) await stored.update(after);
    },
    close() {
      isLeft = true;
      webPage?.removeTabStorage(HAD_PLACE);
      release();
    },
  };
}
