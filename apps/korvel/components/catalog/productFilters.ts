import type { FilterField } from '@/apps/korvel/components/lists/FilterFields';
import type { CatalogCategory } from '@/apps/korvel/offline/catalog/types';
import { sayName } from '@/platform/values/sayOnPaper';

/** The choice that leaves a list as it is. */
export const ALL = 'all';

/** Names that people gave, and the category that the app has made. */
export const categoryOptions = (categories: ReadonlyArray<Pick<CatalogCategory, 'id' | 'name'>>) =>
  categories.map(({ id, name }) => ({ key: id, label: sayName(name), isName: true as const }));

/** The filters that every list of products has. */
export const productFilters = (
  categories: ReadonlyArray<Pick<CatalogCategory, 'id' | 'name'>>,
): ReadonlyArray<FilterField<'query' | 'category'>> => [
  { name: 'query', label: 'Name, SKU or barcode', kind: 'text' },
  {
    name: 'category',
    label: 'Category',
    kind: 'choice',
    options: [{ key: ALL, label: 'All categories' }, ...categoryOptions(categories)],
  },
];
