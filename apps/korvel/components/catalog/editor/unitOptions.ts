import type { Edition } from '@/apps/korvel/services/editions/edition';
import type { SelectOption } from '@/ui/forms/selectOption';

const toOptions = (names: readonly string[]): SelectOption[] => names.map((key) => ({ key, label: key }));

/** The one that is chosen is among them, wherever it came from. */
export const withChosen = (names: readonly string[], chosen: string): SelectOption[] =>
  toOptions(!chosen || names.includes(chosen) ? names : [chosen, ...names]);

const standardUnits = [
  'pcs',
  'kg',
  'g',
  'L',
  'mL',
  'pack',
  'box',
  'bottle',
  'can',
  'sachet',
  'bag',
  'sack',
  'tray',
  'dozen',
  'case',
  'roll',
  'm',
  'ft',
  'set',
  'pair',
  'bundle',
  'cup',
  'slice',
  'serving',
  'bar',
  'tub',
  'jar',
  'gallon',
];

const servings = ['serving', 'plate', 'bowl', 'cup', 'glass', 'slice', 'pcs', 'platter', 'bottle', 'can'];

const usualWorkUnits = ['service', 'hour', 'day', 'trip', 'page', 'pcs', 'm'];

/** Lists the units that something is sold by: nobody sells a haircut by the sack. */
export function unitsOf({ work }: Edition, kind: 'work' | 'dish' | 'goods'): readonly string[] {
  if (kind === 'work') return work?.units ?? usualWorkUnits;
  return kind === 'dish' ? servings : standardUnits;
}

export const packageNames = [
  'Box',
  'Case',
  'Carton',
  'Sack',
  'Tray',
  'Bundle',
  'Pack',
  'Crate',
  'Dozen',
  'Roll',
  'Drum',
  'Gallon',
];
