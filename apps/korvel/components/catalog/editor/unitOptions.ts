import type { SelectOption } from '@/ui/forms/AdaptiveOptionSelector';

const toOptions = (names: readonly string[]): SelectOption[] => names.map((key) => ({ key, label: key }));

/** The one that is chosen is among them, wherever it came from. */
export const withChosen = (names: readonly string[], chosen: string): SelectOption[] =>
  toOptions(!chosen || names.includes(chosen) ? names : [chosen, ...names]);

export const standardUnits = [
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
  'service',
];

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
