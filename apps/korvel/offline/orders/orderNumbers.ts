// The numbers that staff call out. Each device of a branch has some of them to itself, so that two tables never have the same
// one, also when no till hears of the other. The cloud deals them out in stretches of 200.

interface Stretch {
  /** The stretch's place among all: the first has the numbers from 1 to 200. */
  place: number;
  used: number;
}

export interface OrderNumbers {
  stretches: readonly Stretch[];
  /** How many were given after the last stretch was used up. */
  beyond: number;
  /** False while the cloud has dealt out nothing: the device counts alone, from 1. */
  isDealt: boolean;
}

const STRETCH = 200;
const PLACES = 49;
/** Nobody calls out more, unless their till was offline for hundreds of orders. */
const HIGHEST = STRETCH * PLACES;
const STEPS = Math.floor((999_999 - HIGHEST) / PLACES);

const placeOf = (number: number): Stretch => ({
  place: Math.floor((number - 1) / STRETCH),
  used: ((number - 1) % STRETCH) + 1,
});

/** The numbers of a device that counts alone and has given this one last. */
export const countedTo = (last: number): OrderNumbers => ({
  stretches: last > 0 ? [placeOf(((last - 1) % HIGHEST) + 1)] : [],
  beyond: 0,
  isDealt: false,
});

/** The stretches in which numbers are left. */
export const openStretches = ({ stretches }: OrderNumbers): Stretch[] =>
  stretches.filter(({ used }) => used < STRETCH);

export function nextNumber(numbers: OrderNumbers): number {
  const { stretches, beyond, isDealt } = numbers;
  const [open] = openStretches(numbers);
  if (open) return open.place * STRETCH + open.used + 1;
  const last = stretches.at(-1)?.place ?? -1;
  // The last stretch is nobody else's until the cloud hears of this device again, and so are the steps from its place.
  if (isDealt) return HIGHEST + (beyond % STEPS) * PLACES + last + 1;
  return ((last + 1) % PLACES) * STRETCH + 1;
}

/** The same numbers may be taken off in any order, and twice. */
export function withoutNumber(numbers: OrderNumbers, number: number): OrderNumbers {
  if (number > HIGHEST) {
    const step = Math.floor((number - 1 - HIGHEST) / PLACES) + 1;
    return { ...numbers, beyond: Math.max(numbers.beyond, step) };
  }
  const { place, used } = placeOf(number);
  const isKnown = numbers.stretches.some((stretch) => stretch.place === place);
  if (!isKnown) return numbers.isDealt ? numbers : { ...numbers, stretches: [{ place, used }] };
  const stretches = numbers.stretches.map((stretch) =>
    stretch.place === place ? { place, used: Math.max(used, stretch.used) } : stretch,
  );
  return { ...numbers, stretches };
}

/**
 * Answers the numbers after the cloud has said which stretches are this device's. With none, it goes on
 * beyond the one that it had.
 */
export const dealt = (numbers: OrderNumbers, places: readonly number[]): OrderNumbers =>
  places.length === 0
    ? numbers
    : {
        stretches: places.map(
          (place) => numbers.stretches.find((stretch) => stretch.place === place) ?? { place, used: 0 },
        ),
        beyond: 0,
        isDealt: true,
      };

/** "42" of "ORD-000042-0725": what is called across the counter. Undefined for a number of another kind. */
export const calledNumber = (orderNumber = ''): string | undefined =>
  /^(?:ORD|ADV|AO|LDY|VIS|Q)-0*(\d+)-\d{4}$/i.exec(orderNumber)?.[1];

const IS_PLACE = /^((table|mesa)\s*\S*|\d+|.*counter)$/i;

/**
 * Whose an order is, and at which table. Who orders a take-out by phone is often no customer that the shop knows: their name stands
 * where others have their table.
 */
export function whoseAndWhere({
  customerName,
  orderType,
  tableLabel,
}: {
  customerName?: string;
  orderType?: string;
  tableLabel?: string;
}): { name?: string; table?: string } {
  const label = tableLabel?.trim() || undefined;
  const isName = orderType === 'take_out' && !customerName && label !== undefined && !IS_PLACE.test(label);
  return isName ? { name: label } : { name: customerName, table: label };
}
