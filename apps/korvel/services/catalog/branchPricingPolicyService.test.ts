/*
 * Checks how prices travel between a main branch and two others, where market follows it and port
 * keeps its own. Every test starts from the same goods, which are matched by barcode or name
 * although the branches spell them differently. Some tests call the pricing service directly,
 * while others change goods through the product, bulk or import services and wait for the update
 * that is announced. Prices are then read back from the branch's local catalog.
 */
import { findLocalProductsByCode, searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { saveVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { createProduct, createVariant, updateProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { bulkUpdateProducts } from '@/apps/korvel/services/inventory/bulkUpdateProducts';
import { importInventoryCsv } from '@/apps/korvel/services/inventory/csv/importInventoryCsv';
import { parseInventoryCsv } from '@/apps/korvel/services/inventory/csv/parseInventoryCsv';
import { DEFAULT_BRANCH } from '@/apps/korvel/services/workspace/branchDirectory';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { branchPricingPolicyService as pricing } from './branchPricingPolicyService';
import type { ProductPatch } from './goodsWrites';
import { productService } from './productService';
import { subscribeWorkspacePricingUpdates, type WorkspacePricingUpdate } from './workspacePricingUpdates';

const businessId = 'shop';
const of = (branchId: string) => ({ businessId, branchId });
const add = (branchId: string, name: string, sellingPrice: number, more = {}) =>
  createProduct({ ...of(branchId), categoryId: '', unit: 'pcs', name, sellingPrice, ...more });
/**
 * Gives name and price pairs in the order of the search. The tests rely on rice coming before
 * Sabon when they pick index 1.
 */
const pricesIn = async (branchId: string) =>
  (await searchLocalProducts(of(branchId))).map(({ name, sellingPrice }) => [name, sellingPrice]);

beforeEach(async () => {
  const branch = (id: string, isPrimary = false) => ({ ...DEFAULT_BRANCH, id, branchName: id, isPrimary });
  await branchService.seedCachedBranches(businessId, [
    branch('main', true),
    branch('market'),
    branch('port'),
  ]);
  // Market gets no mode at all, so it follows the main branch by default. Port has to be set apart
  // explicitly.
  await pricing.setMode(of('port'), 'own_branch');
  await add('main', 'Soap', 25, { barcode: '480', dealerPrice: 20 });
  await add('main', 'Rice', 52);
  for (const branchId of ['market', 'port']) {
    // Sabon shares only the barcode 480 with the main branch's Soap, while rice has no barcode and
    // differs from Rice in case.
    await add(branchId, 'Sabon', 22, { barcode: '480' });
    await add(branchId, 'rice', 52);
  }
});

test('a price of the main branch reaches the branches that follow it, and theirs are put back', async () => {
  const [soap] = await findLocalProductsByCode(of('main'), '480');
  if (!soap) throw new Error('No soap.');
  // Only market is reached: port is on its own prices. Sabon goes from 22 to 25, and rice isn't
  // touched because a single item was passed.
  expect(await pricing.propagateMainPrice(businessId, soap)).toEqual({
    authoritative: true,
    updatedItems: 1,
    branchIds: ['market'],
    branchNames: ['market'],
    inOtherUnits: [],
  });
  const [own] = await findLocalProductsByCode(of('market'), '480');
  if (!own) throw new Error('No soap.');
  // The dealer price came along, though market's Sabon was created without one: the whole set of
  // prices is taken over, not just the selling price.
  expect(own.dealerPrice).toBe(20);
  // This write alone spreads nothing, so market really stands at 30 until the next call puts it
  // back.
  await updateProduct(own, own.productId, { sellingPrice: 30 });
  const putBack = await pricing.propagateMainPrice(businessId, { ...own, sellingPrice: 30 });
  // A change in a following branch compares all its goods with the main branch's. Rice already
  // costs 52 on both sides, so only Sabon counts as updated.
  expect(putBack).toMatchObject({ authoritative: false, updatedItems: 1 });
  expect(await pricesIn('market')).toEqual([
    ['rice', 52],
    ['Sabon', 25],
  ]);
  expect((await pricesIn('port'))[1]).toEqual(['Sabon', 22]);
});

test('whoever changes a price hears what the branches have made of it', async () => {
  await saveVerifiedKorvelSession({ userId: 'ana', ...of('main'), role: 'owner' });
  const change = async (branchId: string, patch: ProductPatch) => {
    // Listening starts before the change, as the update could otherwise be announced before
    // anybody hears it. The listener leaves after the first one, so each change is matched with
    // its own update.
    const heard = new Promise<Partial<WorkspacePricingUpdate>>((resolve) => {
      const leave = subscribeWorkspacePricingUpdates((update) => {
        leave();
        resolve(update);
      });
    });
    const [soap] = await findLocalProductsByCode(of(branchId), '480');
    await productService.update(of(branchId), soap?.productId ?? '', patch);
    return heard;
  };
  expect(await change('main', { sellingPrice: 27 })).toMatchObject({
    branchNames: ['market'],
    authoritative: true,
  });
  // Market's price of 1 doesn't stand: the main branch's 27 from the step before is put back.
  expect(await change('market', { sellingPrice: 1 })).toMatchObject({
    itemName: 'Sabon',
    authoritative: false,
  });
  expect((await pricesIn('market'))[1]).toEqual(['Sabon', 27]);
});

test('many prices that are changed at once reach the branches like one, from a list of goods or a file', async () => {
  await saveVerifiedKorvelSession({ userId: 'ana', ...of('main'), role: 'owner' });
  const ids = (await searchLocalProducts(of('main'))).map(({ id }) => id);
  const after = async (change: () => Promise<unknown>) => {
    const heard = new Promise((resolve) => {
      const leave = subscribeWorkspacePricingUpdates((update) => {
        leave();
        resolve(update);
      });
    });
    await change();
    // Both goods arrive in one update, not in one update for each.
    expect(await heard).toMatchObject({ branchNames: ['market'], updatedItems: 2, authoritative: true });
    return pricesIn('market');
  };
  expect(await after(() => bulkUpdateProducts(of('main'), ids, { sellingPrice: 31 }))).toEqual([
    ['rice', 31],
    ['Sabon', 31],
  ]);
  // Rice has an empty barcode in the file, so it has to be found by its name.
  const preview = parseInventoryCsv('product,barcode,price\nSoap,480,28\nRice,,55\n');
  expect(await after(() => importInventoryCsv({ ...of('main'), preview }))).toEqual([
    ['rice', 55],
    ['Sabon', 28],
  ]);
  expect((await pricesIn('port'))[1]).toEqual(['Sabon', 22]);

  const marked = { pricingMode: 'cost_plus_markup', markupPercent: 50 } as const;
  const goods = await searchLocalProducts(of('main'));
  for (const { productId } of goods) {
    // Sets a markup of 50 percent on a cost of 10, for the main branch only. Market isn't told of
    // it here.
    await updateProduct(of('main'), productId, { ...marked, costPrice: 10 });
  }
  // The patch names only the cost, yet the selling price follows from the markup, 40 * 1.5 = 60,
  // and that is what reaches market.
  expect(await after(() => bulkUpdateProducts(of('main'), ids, { costPrice: 40 }))).toEqual([
    ['rice', 60],
    ['Sabon', 60],
  ]);
});

test('the price of a size reaches that size alone, whatever the branch calls its product', async () => {
  const addSize = async (branchId: string, name: string, sellingPrice: number) => {
    const [soap] = await findLocalProductsByCode(of(branchId), '480');
    const productId = soap?.productId ?? '';
    return createVariant({ ...of(branchId), productId, name, sellingPrice });
  };
  await addSize('main', 'Large', 60);
  // Both sizes start at 9 in market. Large takes the main branch's 60, and Small keeps its 9
  // because the main branch has no such size.
  for (const name of ['Large', 'Small']) await addSize('market', name, 9);
  await pricing.synchronizeBranchFromMain(of('market'));
  expect(await pricesIn('market')).toEqual([
    ['rice', 52],
    ['Sabon', 25],
    ['Sabon Large', 60],
    ['Sabon Small', 9],
  ]);
});

test('a price reaches goods that are counted in another unit as that of theirs, or leaves them alone', async () => {
  await add('main', 'Mantika', 115, { unit: 'L', dealerPrice: 100 });
  await add('market', 'Mantika', 0.12, { unit: 'ml' });
  await add('main', 'Asukal', 2600, { unit: 'sack' });
  // Nothing says how many kg a sack holds. Without that, 2600 for a sack must not become the price
  // of a kg.
  await add('market', 'Asukal', 55, { unit: 'kg' });
  // An ingredient, and the dish that is called like it.
  await add('main', 'Itlog', 0);
  await add('market', 'Itlog', 15, { itemKind: 'menu_item' });
  const spread = await pricing.synchronizeBranchFromMain(of('market'));
  // The two updated goods are Sabon, from 22 to 25, and Mantika. Itlog is not listed, as a main
  // price of 0 decides nothing.
  expect(spread).toMatchObject({ inOtherUnits: ['Asukal'], updatedItems: 2 });
  const [oil] = await searchLocalProducts({ ...of('market'), query: 'mantika' });
  // A litre is 1000 ml, so 115 becomes 0.115 and the dealer's 100 becomes 0.1.
  expect([oil?.sellingPrice, oil?.dealerPrice]).toEqual([0.115, 0.1]);
  expect(await pricesIn('market')).toContainEqual(['Itlog', 15]);
  // A second run finds converted prices equal to the stored ones and writes nothing.
  expect((await pricing.synchronizeBranchFromMain(of('market'))).updatedItems).toBe(0);
});
