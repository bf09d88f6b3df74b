import type { CatalogItem, CatalogScope } from '@/apps/korvel/offline/catalog/records';
import { menuItems, modifierGroups } from '@/apps/korvel/offline/editions/editionRecords';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';

/** Something to choose of the first dishes: what a guest is asked at the till. */
export async function offerSome(
  { businessId }: CatalogScope,
  vertical: BusinessVerticalId,
  goods: readonly CatalogItem[],
): Promise<void> {
  if (!isFoodService(vertical)) return;
  const option = (name: string, priceDelta: number) => ({ id: name, name, priceDelta });
  const group = { businessId, updatedAt: '', active: true };
  await modifierGroups.save([
    {
      ...group,
      id: 'look-size',
      name: 'Size',
      selection: 'single',
      required: true,
      options: [option('Regular', 0), option('Large', 20)],
    },
    {
      ...group,
      id: 'look-extras',
      name: 'Add-ons',
      selection: 'multiple',
      maxSelections: 2,
      options: [option('Extra rice', 15), option('Extra sauce', 5), option('No onions', 0)],
    },
  ]);
  const dishes = goods.filter(({ itemKind }) => itemKind === 'menu_item');
  await menuItems.save(
    dishes.slice(0, 8).map(({ productId }, index) => ({
      ...group,
      id: productId,
      preparationStation: index % 3 ? 'kitchen' : 'bar',
      modifierGroupIds: ['look-size', 'look-extras'],
    })),
  );
}
