import type { CatalogScope } from '@/apps/korvel/offline/catalog/records';
import {
  type MenuItemConfiguration,
  type ModifierGroup,
  menuItems,
  modifierGroups,
} from '@/apps/korvel/offline/editions/editionRecords';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';

const byProduct = (items: readonly MenuItemConfiguration[]): ReadonlyMap<string, MenuItemConfiguration> =>
  new Map(items.filter(({ active }) => active !== false).map((item) => [item.productId, item]));

/** How what is in a cart is made, by product: one that was never set up has no entry. */
export async function menuOfCart(
  { businessId }: CatalogScope,
  cart: ReadonlyArray<{ productId: string }>,
  together?: Together,
): Promise<ReadonlyMap<string, MenuItemConfiguration>> {
  const params = [...new Set(cart.map(({ productId }) => productId))];
  const query = { where: `product IN (${placeholders(params.length)})`, params };
  return byProduct(await menuItems.find({ businessId }, query, together));
}

/** What guests may choose of each product, in the order in which they are asked. */
export async function modifierGroupsByProduct({
  businessId,
}: CatalogScope): Promise<ReadonlyMap<string, readonly ModifierGroup[]>> {
  const groups = new Map(
    (await modifierGroups.find({ businessId })).map((group) => [
      group.id,
      { ...group, options: group.options.filter(({ active }) => active !== false) },
    ]),
  );
  return new Map(
    [...byProduct(await menuItems.find({ businessId }))].flatMap(([productId, { modifierGroupIds = [] }]) => {
      const offered = modifierGroupIds.flatMap((id) => groups.get(id) ?? []);
      const asked = offered.filter(({ active, options }) => active !== false && options.length > 0);
      return asked.length > 0 ? [[productId, asked] as const] : [];
    }),
  );
}
