import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import type { SelectOption } from '@/ui/forms/AdaptiveOptionSelector';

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

/** What a trade's work is priced by. */
const workUnits: Partial<Record<BusinessVerticalId, readonly string[]>> = {
  laundry: ['kg', 'load', 'pcs', 'pair', 'set', 'trip', 'service'],
  salon: ['service', 'session', 'hour', 'person'],
  fitness: ['day', 'week', 'month', 'quarter', 'year', 'session', 'hour', 'service'],
  clinic: ['visit', 'service', 'test', 'dose', 'session', 'tooth'],
};
const usualWorkUnits = ['service', 'hour', 'day', 'trip', 'page', 'pcs', 'm'];

/** What something is sold by: nobody sells a haircut by the sack. */
export function unitsOf(vertical: BusinessVerticalId, kind: 'work' | 'dish' | 'goods'): readonly string[] {
  if (kind === 'work') return workUnits[vertical] ?? usualWorkUnits;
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
