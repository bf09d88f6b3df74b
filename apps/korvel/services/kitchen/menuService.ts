/*
 * Stores for each product how it is prepared and which questions it puts to the guest, stores
 * those questions as modifier groups, and reads both back by product. A configuration is saved
 * under the id of its product, which is why the maps here can be keyed by it. Both kinds of record
 * are written through carryOut under the products.edit right, and a change of preparation mode
 * takes the same path as a full configuration.
 */
import {
  type MenuItemConfiguration,
  type ModifierGroup,
  menuItems,
  modifierGroups,
} from '@/apps/korvel/offline/editions/editionRecords';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireMeasured } from '@/apps/korvel/services/inventory/recipes/recipeService';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';

/**
 * A configuration without an active flag counts as active. One that was switched off is left out,
 * so callers see it just like a product that was never set up.
 */
const byProduct = (items: readonly MenuItemConfiguration[]): ReadonlyMap<string, MenuItemConfiguration> =>
  new Map(items.filter(({ active }) => active !== false).map((item) => [item.id, item]));

/** How what is in a cart is made, by product: one that was never set up has no entry. */
export async function menuOfCart(
  { businessId }: BranchScope,
  cart: ReadonlyArray<{ productId: string }>,
  together?: Together,
): Promise<ReadonlyMap<string, MenuItemConfiguration>> {
  const ids = cart.map(({ productId }) => productId);
  return byProduct(await menuItems.getMany({ businessId }, ids, together));
}

export type NewMenuItem = BranchScope & { productId: string } & Pick<
    MenuItemConfiguration,
    'categoryName' | 'preparationStation' | 'preparationMode' | 'modifierGroupIds' | 'active'
  >;

/** Makes a product a dish, or says anew how it is made. Two devices that do so apart have set up one. */
export const createMenuConfiguration = (
  { businessId, branchId, productId: id, ...said }: NewMenuItem,
  together?: Together,
): Promise<MenuItemConfiguration> =>
  carryOut(
    {
      right: 'products.edit',
      async work(_session, all) {
        const known = await menuItems.get({ businessId }, id, all);
        // Only the mode, the active flag and the timestamps fall back on the stored record. A
        // category, station or list of groups that the caller leaves out is not carried over, so
        // whoever changes one field has to pass the others along.
        const next: MenuItemConfiguration = {
          id,
          businessId,
          ...said,
          preparationMode: said.preparationMode ?? known?.preparationMode ?? 'made_to_order',
          active: said.active ?? known?.active ?? true,
          createdAt: known?.createdAt ?? new Date().toISOString(),
          updatedAt: known?.updatedAt ?? '',
        };
        const [saved = next] = await menuItems.save([next], all);
        return saved;
      },
      event: ({ categoryName = '', preparationStation: station }) => ({
        businessId,
        branchId,
        eventType: 'menu.configured',
        module: 'Menu',
        action: 'menu_item_configured',
        summary: `Configured ${categoryName} menu item`,
        entityType: 'menu_item',
        entityId: id,
        relatedIds: { productId: id, station },
      }),
    },
    together,
  );

/** Whether it is sold from servings that lie ready, or made when somebody orders it. */
export async function setPreparationMode(
  scope: BranchScope,
  productId: string,
  preparationMode: NonNullable<MenuItemConfiguration['preparationMode']>,
  together?: Together,
): Promise<void> {
  const known = await menuItems.get({ businessId: scope.businessId }, productId, together);
  // A product without a record counts as made to order, so asking for that mode writes nothing and
  // creates no record for it.
  if ((known?.preparationMode ?? 'made_to_order') === preparationMode) return;
  const { businessId, branchId } = scope;
  // The stored fields are handed back unchanged, since createMenuConfiguration would otherwise
  // drop them. For a product without a record they are all undefined, and active then becomes
  // true.
  const { categoryName, preparationStation, modifierGroupIds, active } = known ?? {};
  const said = { categoryName, preparationStation, modifierGroupIds, active, preparationMode };
  await createMenuConfiguration({ businessId, branchId, productId, ...said }, together);
}

/** A question to the guest, for every dish that asks it. */
export const saveModifierGroup = (
  { businessId, branchId }: BranchScope,
  group: Pick<ModifierGroup, 'id' | 'name' | 'selection' | 'required' | 'maxSelections' | 'options'>,
  together?: Together,
): Promise<ModifierGroup> =>
  carryOut(
    {
      right: 'products.edit',
      async work(_session, all) {
        const changes = group.options.flatMap(({ recipeDeltas = [] }) => recipeDeltas);
        // Runs before anything is saved: if it throws over the recipe changes of an option, the
        // group stays as it was.
        await requireMeasured({ businessId, branchId }, changes, all);
        const known = await modifierGroups.get({ businessId }, group.id, all);
        // A new group goes to the end: with three groups stored at 0, 1 and 2, it gets 3. A group
        // that has its place keeps it.
        const sortOrder = known?.sortOrder ?? (await modifierGroups.count({ businessId }, {}, all));
        // Later spreads win. The stored group overrides the defaults, so one that was switched off
        // stays off when its name or options are edited, and what the caller gives overrides both.
        const next: ModifierGroup = {
          active: true,
          updatedAt: '',
          sortOrder,
          ...known,
          ...group,
          businessId,
        };
        const [saved = next] = await modifierGroups.save([next], all);
        return saved;
      },
      event: ({ id, name }) => ({
        businessId,
        branchId,
        eventType: 'menu.choices_saved',
        module: 'Menu',
        action: 'modifier_group_saved',
        summary: `Choices of ${name} saved`,
        entityType: 'modifier_group',
        entityId: id,
      }),
    },
    together,
  );

/** The choices that guests have for each product, in the order in which they are asked. */
export async function modifierGroupsByProduct({
  businessId,
}: BranchScope): Promise<ReadonlyMap<string, readonly ModifierGroup[]>> {
  const groups = new Map(
    (await modifierGroups.find({ businessId })).map((group) => [
      group.id,
      { ...group, options: group.options.filter(({ active }) => active !== false) },
    ]),
  );
  return new Map(
    [...byProduct(await menuItems.find({ businessId }))].flatMap(([productId, { modifierGroupIds = [] }]) => {
      // The order is that of the ids on the dish, not the sortOrder of the groups. An id whose
      // group no longer exists yields nothing.
      const offered = modifierGroupIds.flatMap((id) => groups.get(id) ?? []);
      // Options that are switched off were already removed above, so a group with two options,
      // both off, has length 0 here and is not asked.
      const asked = offered.filter(({ active, options }) => active !== false && options.length > 0);
      return asked.length > 0 ? [[productId, asked] as const] : [];
    }),
  );
}
