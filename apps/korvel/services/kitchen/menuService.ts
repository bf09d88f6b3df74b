import type { CatalogScope } from '@/apps/korvel/offline/catalog/records';
import {
  type MenuItemConfiguration,
  type ModifierGroup,
  menuItems,
  modifierGroups,
} from '@/apps/korvel/offline/editions/editionRecords';
import type { Together } from '@/apps/korvel/offline/store/businessFile';

/** By product: one that was never set up has no entry. */
export async function menuByProduct(
  { businessId }: CatalogScope,
  together?: Together,
): Promise<ReadonlyMap<string, MenuItemConfiguration>> {
  const items = await menuItems.find({ businessId }, {}, together);
  return new Map(items.filter(({ active }) => active !== false).map((item) => [item.productId, item]));
}

/** What guests may choose of each product, in the order in which they are asked. */
export async function modifierGroupsByProduct(
  scope: CatalogScope,
): Promise<ReadonlyMap<string, readonly ModifierGroup[]>> {
  const groups = new Map(
    (await modifierGroups.find({ businessId: scope.businessId })).map((group) => [
      group.id,
      { ...group, options: group.options.filter(({ active }) => active !== false) },
    ]),
  );
  return new Map(
    [...(await menuByProduct(scope))].flatMap(([productId, { modifierGroupIds = [] }]) => {
      const offered = modifierGroupIds.flatMap((id) => groups.get(id) ?? []);
      const asked = offered.filter(({ active, options }) => active !== false && options.length > 0);
      return asked.length > 0 ? [[productId, asked] as const] : [];
    }),
  );
}
