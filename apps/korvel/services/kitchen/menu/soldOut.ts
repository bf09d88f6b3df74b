/*
 * Sets one availability on a product and its variants within a single piece of work that needs the
 * products.edit right, and words the event that goes with it. The variants are written before the
 * product, because the product's update is what the work returns, and the event's summary takes
 * its name from there.
 */
import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { updateProduct, updateVariant } from '@/apps/korvel/services/catalog/goodsWrites';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';

/** Takes a dish off the till in all its sizes, or offers it again, whatever the stock says. */
export const setMenuItemBranchAvailability = (
  { businessId, branchId }: BranchScope,
  productId: string,
  isAvailable: boolean,
): Promise<unknown> =>
  carryOut({
    right: 'products.edit',
    async work({ userId }, together) {
      const availability = isAvailable ? 'available' : 'out_of_stock';
      const patch = { availability, updatedBy: userId } as const;
      const sizes = { where: 'product_id = ?', params: [productId] };
      // Variants are looked up within the branch. A product that has none goes straight on to its
      // own update.
      for (const { id } of await variants.find({ businessId, branchId }, sizes, together)) {
        await updateVariant({ businessId }, id, patch, together);
      }
      return updateProduct({ businessId }, productId, patch, together);
    },
    event: ({ name }) => ({
      businessId,
      branchId,
      eventType: isAvailable ? 'menu.available' : 'menu.sold_out',
      module: 'Menu',
      action: isAvailable ? 'menu_item_available' : 'menu_item_sold_out',
      summary: `${name} marked ${isAvailable ? 'available' : 'sold out'}`,
      entityType: 'menu_item',
      entityId: productId,
      relatedIds: { productId },
    }),
  });
