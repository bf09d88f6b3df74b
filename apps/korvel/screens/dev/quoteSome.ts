/*
 * Creates three hardware quotations by filling a till cart for each job, then fulfils part of the
 * second. Customer, order type and lines are all set on the cart before the quotation is made from
 * it. A branch that has quotations is left unchanged.
 */
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import {
  createHardwareQuotation,
  fulfillHardwareQuotation,
  pageHardwareQuotations,
} from '@/apps/korvel/services/hardware/quotations';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { searchPosCatalogShell } from '@/apps/korvel/services/pos/posCatalog';
import { newUuid } from '@/platform/values/newUuid';

const JOBS = [
  { customerName: 'Engr. Ma. Theresa Santos-Villaluz', goods: ['Rib-Type', 'Ridge Roll', 'Tekscrew'] },
  { customerName: 'Mang Ben Reyes', goods: ['Portland Cement', 'Hollow Block 4', 'Deformed Bar, 10'] },
  { customerName: 'San Jose Parish Multi-Purpose Hall Committee', goods: ['C-Purlin'] },
];

/** Quotations for three jobs, of which one is under way. */
export async function quoteSome(branch: BranchScope): Promise<void> {
  if ((await pageHardwareQuotations(branch)).records.length > 0) return;
  for (const [index, { customerName, goods }] of JOBS.entries()) {
    const customer = await customerService.findOrCreateCustomer({ ...branch, customerName });
    const cart = createPosCart(branch.businessId);
    cart.selectOrderType('take_out');
    for (const query of goods) {
      const { records } = await searchPosCatalogShell(
        { ...branch, vertical: 'hardware', query },
        { limit: 1 },
      );
      const [product] = records;
      // Whatever stock the search reported is overridden, so goods that have run out can still be
      // quoted.
      if (product) cart.addProduct({ ...product, status: 'available', availableStock: undefined });
      // Reads back the line just added, because its id is needed to set the quantity.
      const line = cart.view().cart.at(-1);
      if (!line?.cartLineId) continue;
      // Roofing is priced by length, so it takes this call; other goods simply get a quantity of
      // 20.
      if (line.roofing) cart.setRoofingPricing(line.cartLineId, { ...line.roofing, lengthMeters: 3.6 }, 7);
      else cart.updateQty(line.cartLineId, 20);
    }
    cart.setCustomer(customer);
    // The id is made here, so the fulfilment below can name the order without reading it back.
    const id = newUuid();
    await createHardwareQuotation(branch, cart, { id, depositAmount: index === 2 ? 0 : 3000 });
    if (index !== 1) continue;
    const [line] = cart.view().cart;
    // Claims 8 of the 20 on the first line and names no other line. The key is the cart's line id,
    // so this relies on the quotation keeping those ids.
    const quantities = line?.cartLineId ? { [line.cartLineId]: 8 } : undefined;
    await fulfillHardwareQuotation({ ...branch, orderId: id }, { claimedBy: 'Ben', quantities });
  }
}
