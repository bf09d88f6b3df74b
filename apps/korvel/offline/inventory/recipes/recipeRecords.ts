import { recipeAccess } from '@/apps/korvel/offline/editions/editionRecords';
import type { UnitConversion, UnitDimension } from '@/apps/korvel/offline/inventory/unitRules';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import type { RecipeVersion } from './types';

export interface StoredConversion extends BusinessRecord, UnitConversion {
  dimensionalType: UnitDimension;
  precision: number;
  label?: string;
  /** False: it no longer holds. */
  active?: boolean;
  createdAt: string;
}

/** How many of one unit make another: for one item, or for all goods of the business. */
export const unitConversions = declareRecords<StoredConversion>({
  name: 'unit_conversions',
  domains: ['operations', 'reports', 'products'],
  columns: { item: ({ itemId }) => itemId || undefined },
  indexes: ['item'],
  relayed: 'foodDefinitions',
  access: { ...recipeAccess, shares: 'sales' },
  cloud: wholeRecord({ table: 'korvel_unit_conversions' }),
});

export const recipes = declareRecords<RecipeVersion>({
  name: 'recipes',
  domains: ['operations', 'reports', 'products', 'inventory'],
  columns: { product: ({ menuProductId }) => menuProductId },
  indexes: ['product'],
  relayed: 'foodDefinitions',
  access: { ...recipeAccess, shares: 'sales' },
  grows: { activations: 'change' },
  cloud: wholeRecord({ table: 'korvel_recipes' }),
});
