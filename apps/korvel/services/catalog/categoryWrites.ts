/*
 * Writes a single category and notes the change in the audit trail under the same `all`. No rights
 * are checked here, so callers must have done that. Given a `together`, both functions join the
 * caller's work instead of standing alone.
 */
import { categories } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogCategory } from '@/apps/korvel/offline/catalog/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import { idByName } from '@/apps/korvel/offline/store/idByName';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { type Attribution, createdRecord, noteChanges, updatedRecord } from './catalogChangeRecords';

export type CategoryInput = Omit<CatalogCategory, 'id' | 'status' | 'updatedAt' | 'sortOrder'> &
  Partial<Pick<CatalogCategory, 'id' | 'sortOrder'>> &
  Attribution;
export type CategoryPatch = Partial<
  Pick<CatalogCategory, 'name' | 'description' | 'icon' | 'color' | 'sortOrder' | 'status'>
> &
  Attribution;

export function createCategory(input: CategoryInput, together?: Together): Promise<CatalogCategory> {
  // The attribution is taken off so that it isn't stored with the category; `createdRecord` reads
  // it from the input.
  const { createdBy: _, source: __, ...fields } = input;
  return within(together, async (all) => {
    // A given sortOrder replaces the 0 in front of it, whereas name and status follow the spread
    // and always win. Without an id, one is derived from the name.
    const category: CatalogCategory = {
      sortOrder: 0,
      ...fields,
      id: input.id ?? (await idByName(categories, input, input.name, all)),
      name: input.name.trim(),
      status: 'active',
      updatedAt: '',
    };
    // The note describes the record as the save returned it, and the built one stands in if
    // nothing came back.
    const [saved = category] = await categories.save([category], all);
    await noteChanges([createdRecord('category', saved, input)], all);
    return saved;
  });
}

export function updateCategory(
  scope: { businessId: string },
  id: string,
  { createdBy, source, ...patch }: CategoryPatch,
  together?: Together,
): Promise<CatalogCategory> {
  return within(together, async (all) => {
    const before = await categories.get(scope, id, all);
    if (!before) throw new UserActionError('Category was not found.');
    // The name is trimmed even if the patch has none, so " Tea " is stored as "Tea" at the next
    // edit of any field.
    const after = { ...before, ...patch, name: (patch.name ?? before.name).trim() };
    const [saved = after] = await categories.save([after], all);
    await noteChanges([updatedRecord('category', before, saved, { createdBy, source })], all);
    return saved;
  });
}
