import type { BusinessRecord, Item } from '@/apps/korvel/offline/store/businessRecord';

export interface Ingredient {
  ingredientProductId: string;
  ingredientVariantId?: string;
  ingredientName: string;
  quantity: number;
  /** The unit as it was typed: stock may be counted in another. */
  unit: string;
}

export interface RecipeComponent extends Ingredient {
  id: string;
  /** The part that is spilled and cut off, on top. */
  wastagePercent?: number;
  optional?: boolean;
  /** The quantity as it was typed where so much lasts for several: 1 bottle for 3 services. */
  enteredQuantity?: number;
  enteredServes?: number;
}

/** Changes a recipe by an option that a guest chose. */
export interface ModifierRecipeDelta extends Ingredient {
  id: string;
  operation: 'add' | 'remove' | 'replace';
  replacesIngredientProductId?: string;
  replacesIngredientVariantId?: string;
}

/** The time from which on a version is in force, or ends. */
export interface Activation extends Item {
  from: string;
  ends?: true;
  approvedBy?: string;
}

/**
 * The recipe of a dish or a service. It is never edited: a change is the next version, and an old sale names
 * its own.
 */
export interface RecipeVersion extends BusinessRecord {
  menuProductId: string;
  /** A size is a variant with a recipe of its own. */
  menuVariantId?: string;
  sizeLabel: string;
  version: number;
  /** How many dishes the components make. */
  yieldQuantity: number;
  components: RecipeComponent[];
  createdAt: string;
  createdBy?: string;
  activations: Activation[];
}
