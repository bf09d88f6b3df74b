import type { CatalogItem } from './records';

export interface CatalogSearch {
  businessId: string;
  branchId: string;
  status?: 'active';
  limit?: number;
}

// Stand-in: no products can be entered on this device yet.
export const productCatalogRepository = {
  searchLocalProducts: async (_search: CatalogSearch): Promise<CatalogItem[]> => [],
};
