/*
 * Keeps the prices of branches in line with those of the main branch, unless a branch is set to
 * its own. Catalogs are pulled first, then each item is paired with its counterpart, the prices
 * are converted where the units differ, and only real differences are written. One changed item of
 * the main branch goes straight to its counterparts, while any other change compares a whole
 * branch. Each path counts its work in a Followed record, which becomes the PricingSpread that
 * callers get.
 */
import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { findSameItem } from '@/apps/korvel/offline/catalog/sameItem';
import type { CatalogItem, PricedGoods } from '@/apps/korvel/offline/catalog/types';
import { priceConversionTo } from '@/apps/korvel/offline/inventory/conversionTo';
import { pricesIn } from '@/apps/korvel/offline/inventory/pricesInUnit';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { inSlices } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BranchRecord, BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { synchronizeModuleScope } from '@/apps/korvel/services/cloud/pullEngine';
import { pulledModuleOf } from '@/apps/korvel/services/cloud/syncModules';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { getBusinessProfile, saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { updateProduct, updateVariant } from './goodsWrites';

// A branch sells at the prices of the main branch, or at its own.

export type BranchPricingMode = 'own_branch' | 'main_branch';

export interface PricingSpread {
  updatedItems: number;
  branchIds: string[];
  branchNames: string[];
  /** Goods that keep their price: nothing says how many of their unit the main branch's is. */
  inOtherUnits: string[];
}

/**
 * This one object is returned to callers as it is, so nobody may change it or its arrays. Build a
 * new one with a spread, as spreadOf does.
 */
const NOTHING: PricingSpread = { updatedItems: 0, branchIds: [], branchNames: [], inOtherUnits: [] };

/**
 * A primary branch that isn't active doesn't count. The business then has no main branch, and no
 * prices are spread.
 */
const isMain = ({ isPrimary, status }: BranchRecord) => isPrimary && status === 'active';

async function readBranches(businessId: string) {
  const branches = await branchService.listTransferBranches(businessId);
  return { branches, main: branches.find(isMain) };
}

/**
 * A branch without a saved mode follows the main branch, and so does one with an unknown value.
 */
const modeOf = ({ branchPricingModes }: BusinessProfile, branchId: string): BranchPricingMode =>
  branchPricingModes?.[branchId] === 'own_branch' ? 'own_branch' : 'main_branch';

/** Pulls the price list. Without a network, it is taken as the device has it. */
async function pullCatalog(businessId: string, { id: branchId, businessVertical }: BranchRecord) {
  const module = pulledModuleOf(businessVertical);
  const request = { module, businessId, branchId, datasets: ['catalog'], reason: 'branch_pricing' };
  // A pull that fails never rejects, so the comparison after it still runs on the local catalog.
  await synchronizeModuleScope({ ...request, allowSnapshot: true }).catch(() => {});
}

/**
 * The order of these keys matters, because pricesBy compares prices as JSON text. A price added
 * here is both compared and copied to the branches.
 */
const pricesOf = (item: PricedGoods) => {
  const { sellingPrice, wholesalePrice, wholesaleMinQuantity, wholesaleTiers, dealerPrice } = item;
  return { sellingPrice, wholesalePrice, wholesaleMinQuantity, wholesaleTiers, dealerPrice };
};

/**
 * Answers what an item costs by the price list of the main branch, for one of its own unit. An ingredient has
 * no price there, and decides none. "other unit": nothing tells.
 */
async function pricesBy(
  authority: CatalogItem | undefined,
  item: CatalogItem,
  together?: Together,
): Promise<ReturnType<typeof pricesOf> | 'other unit' | undefined> {
  if (!authority || authority.sellingPrice <= 0) return undefined;
  // The negations make a missing tracksMeters equal to false. Goods of the same unit still need a
  // conversion if only one of them is tracked in meters.
  const isAlike = authority.unit === item.unit && !authority.tracksMeters === !item.tracksMeters;
  const conversion = isAlike || (await priceConversionTo(item, item, authority, together));
  // Here true means the same unit, and no conversion means that the ratio is unknown. Copying the
  // price anyway could charge a sack's price for a kg.
  if (!conversion) return 'other unit';
  const prices = conversion === true ? pricesOf(authority) : pricesIn(pricesOf(authority), conversion);
  // Equal prices give undefined, so nothing is written or counted and a repeated run ends with 0
  // updates. Fields that are undefined drop out of the JSON text, so a missing price equals an
  // undefined one.
  return JSON.stringify(prices) === JSON.stringify(pricesOf(item)) ? undefined : prices;
}

interface Repriced extends BranchScope {
  productId: string;
  variantId?: string;
}

function writePrices(
  item: Repriced,
  prices: Partial<ReturnType<typeof pricesOf>>,
  updatedBy?: string,
  together?: Together,
) {
  const patch = { ...prices, updatedBy, source: 'system' };
  // A size is written as a variant, and its product keeps its own price.
  return item.variantId
    ? updateVariant(item, item.variantId, patch, together)
    : updateProduct(item, item.productId, patch, together);
}

interface Followed {
  updated: number;
  inOtherUnits: string[];
}

/**
 * Adds its outcome to the followed record passed in, so one record can gather many items. An item
 * without a counterpart, or with equal prices, leaves no trace in it.
 */
async function follow(
  item: CatalogItem,
  authority: CatalogItem | undefined,
  followed: Followed,
  together?: Together,
): Promise<void> {
  const prices = await pricesBy(authority, item, together);
  if (prices === 'other unit') followed.inOtherUnits.push(item.name);
  else if (prices) {
    await writePrices(item, prices, undefined, together);
    followed.updated += 1;
  }
}

/** Somebody may be selling: it takes turns with them. */
async function followMain(scope: BranchScope, mainBranchId: string): Promise<Followed> {
  const followed: Followed = { updated: 0, inOtherUnits: [] };
  // Each slice is a write of its own, so others get a turn between slices: 250 items take three
  // writes, of 100, 100 and 50.
  for (const items of inSlices(await searchLocalProducts(scope), 100)) {
    await writeTogether(async (together) => {
      for (const item of items) {
        // The lookup gets the same together as the write that follows, so both belong to one turn.
        const authority = await findSameItem({ ...scope, branchId: mainBranchId }, item, together);
        await follow(item, authority, followed, together);
      }
    });
  }
  return followed;
}

/** Takes over the main branch's price of one item. */
async function takeOver(businessId: string, branch: BranchRecord, changed: CatalogItem): Promise<Followed> {
  await pullCatalog(businessId, branch);
  const followed: Followed = { updated: 0, inOtherUnits: [] };
  // The search runs the other way round than in followMain: the main branch's item is given, and
  // its counterpart in this branch is looked for. A branch that doesn't sell the item reports 0
  // updates.
  const item = await findSameItem({ businessId, branchId: branch.id }, changed);
  if (item) await follow(item, changed, followed);
  return followed;
}

/**
 * A branch is named only if one of its prices changed. Goods in other units are reported even when
 * nothing was updated.
 */
const spreadOf = ({ updated: updatedItems, inOtherUnits }: Followed, { id, branchName }: BranchRecord) =>
  updatedItems === 0
    ? { ...NOTHING, inOtherUnits }
    : { updatedItems, branchIds: [id], branchNames: [branchName], inOtherUnits };

async function synchronizeBranchFromMain({ businessId, branchId }: BranchScope): Promise<PricingSpread> {
  const { branches, main } = await readBranches(businessId);
  // Without this, the main branch would be compared with itself.
  if (!main || main.id === branchId) return NOTHING;
  const branch = branches.find(({ id }) => id === branchId);
  // Both price lists have to be in before followMain compares them. A branch missing from the list
  // is not pulled.
  await Promise.all([main, branch].map((pulled) => pulled && pullCatalog(businessId, pulled)));
  const followed = await followMain({ businessId, branchId }, main.id);
  // For a branch missing from the list, the id stands in for its name, so its updates can still be
  // reported.
  return spreadOf(followed, branch ?? { ...main, id: branchId, branchName: branchId });
}

async function getMode({ businessId, branchId }: BranchScope): Promise<BranchPricingMode> {
  const [profile, { main }] = await Promise.all([getBusinessProfile(businessId), readBranches(businessId)]);
  // The main branch answers own_branch whatever mode is saved for it, as there is nothing it could
  // follow.
  return main?.id === branchId ? 'own_branch' : modeOf(profile, branchId);
}

export const branchPricingPolicyService = {
  getMainBranch: async (businessId: string): Promise<BranchRecord | undefined> =>
    (await readBranches(businessId)).main,

  getMode,

  /** A branch that begins to follow the main one takes over its prices at once. */
  async setMode(scope: BranchScope, mode: BranchPricingMode) {
    const { businessId, branchId } = scope;
    // The saved modes are read first because the new one is merged into them. Writing this
    // branch's mode alone would drop those of the others.
    const current = await getBusinessProfile(businessId);
    const profile = await saveBusinessProfile(
      {
        businessId,
        branchPricingModes: { ...current.branchPricingModes, [branchId]: mode },
        branchPricingUpdatedAt: new Date().toISOString(),
      },
      { title: 'Branch pricing authority changed', action: 'branch_settings_changed' },
    );
    // A branch that turns to its own prices keeps the ones it has now, and they are not set back
    // to earlier ones.
    const synchronization = mode === 'main_branch' ? await synchronizeBranchFromMain(scope) : NOTHING;
    return { profile, synchronization };
  },

  synchronizeBranchFromMain,

  /**
   * Spreads prices after one was changed, or many at once: the main branch's reach those that follow it, and
   * one that follows gets the main branch's back.
   */
  async propagateMainPrice(
    businessId: string,
    changed: CatalogItem | Pick<CatalogItem, 'branchId'>,
  ): Promise<PricingSpread & { authoritative: boolean }> {
    const [{ branches, main }, profile] = await Promise.all([
      readBranches(businessId),
      getBusinessProfile(businessId),
    ]);
    const { branchId } = changed;
    // This also holds when there is no main branch: follows is then falsy, nothing is spread, and
    // the answer is not authoritative.
    if (main?.id !== branchId) {
      const follows = main && modeOf(profile, branchId) === 'main_branch';
      const spread = follows ? await synchronizeBranchFromMain({ businessId, branchId }) : NOTHING;
      return { ...spread, authoritative: false };
    }
    const spreads: PricingSpread[] = [];
    for (const branch of branches) {
      // The changed branch is the main one here, so it is skipped along with those on their own
      // prices.
      if (branch.id === branchId || modeOf(profile, branch.id) !== 'main_branch') continue;
      // An id means that one item was changed, and it is passed on as it is. With only a branchId
      // it is unknown what changed, so the whole branch is compared.
      spreads.push(
        'id' in changed
          ? spreadOf(await takeOver(businessId, branch, changed), branch)
          : await synchronizeBranchFromMain({ businessId, branchId: branch.id }),
      );
    }
    // Two branches may report the same goods in another unit, so those names are made unique. With
    // 2 updates in one branch and 3 in another, updatedItems is 5.
    return {
      updatedItems: spreads.reduce((sum, { updatedItems }) => sum + updatedItems, 0),
      branchIds: spreads.flatMap(({ branchIds }) => branchIds),
      branchNames: spreads.flatMap(({ branchNames }) => branchNames),
      inOtherUnits: [...new Set(spreads.flatMap(({ inOtherUnits }) => inOtherUnits))],
      authoritative: true,
    };
  },
};
