import type { Edition } from '@/apps/korvel/services/editions/edition';
import { stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { GuidedStep } from '@/apps/korvel/services/learning/tutorials';

export const stock = stepsOn('/korvel/inventory');

const supplies = stock.tab(
  'Inventory · Supplies',
  'Beside the menu stands what is on your shelves.',
  'Katabi ng menu ang mga nasa estante mo.',
);

/** Lessons about the stock begin with these steps: some kitchens open the menu first. */
export const openStock = ({ food }: Edition): readonly GuidedStep[] =>
  food?.countsSuppliesApart ? [supplies] : [];
