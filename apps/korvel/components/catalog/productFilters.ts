import type { FilterField } from '@/apps/korvel/components/lists/FilterFields';
import type { CatalogCategory } from '@/apps/korvel/offline/catalog/types';

/** The choice that leaves a list as it is. */
export const ALL = 'all';

/** The filters that every list of products has. */
export const productFilters = (
  categories: ReadonlyArray<Pick<CatalogCategory, 'id' | 'name'>>,
): ReadonlyArray<FilterField<'query' | 'category'>> => [
  { name: 'query', label: 'Name, SKU or barcode', kind: 'text' },
  {
    name: 'category',
    label: 'Category',
    kind: 'choice',
    options: [
      { key: ALL, label: 'All categories' },
      ...categories.map(({ id, name }) => ({ key: id, label: name, isName: true as const })),
    ],
  },
];
