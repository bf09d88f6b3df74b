/**
 * Units that people count one by one, and so name in the plural. A measure ("kg") stays as it is, and so does
 * whatever a shop calls its own.
 */
const COUNTED = new Set(
  'bag bar bottle bowl bundle can capsule carton case crate cup day drum gallon hour jar load pack page pair piece plate platter roll sachet sack service serving set sheet slice strip tablet tray trip tub tube vial'.split(
    ' ',
  ),
);
const WITH_ES = new Set(['box', 'glass']);

let bends = () => true;

/** Called by the room that knows the language: a Filipino unit is the same for one and for many. */
export function bendUnitsWhere(isEnglish: () => boolean): void {
  bends = isEnglish;
}

/** The unit behind a number: "1 bottle", "48 bottles", "2.5 kg". */
export function countedUnit(quantity: number, unit: string): string {
  const isOne = quantity !== 0 && Math.abs(quantity) <= 1;
  if (isOne || !bends()) return unit;
  const word = unit.toLowerCase();
  return unit + (COUNTED.has(word) ? 's' : WITH_ES.has(word) ? 'es' : '');
}
