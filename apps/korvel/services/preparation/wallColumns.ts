/**
 * Cards fill a column downwards, then the next one to the right. One that is higher than the wall has a column to itself. Where
 * `fillsGaps`, a card takes the first room that those before it have left: newer ones never keep an older one from a place.
 */
export function wallColumns<C>(
  cards: readonly C[],
  heightOf: (card: C) => number,
  room: number,
  fillsGaps = false,
): C[][] {
  const columns: C[][] = [];
  const left: number[] = [];
  for (const card of cards) {
    const height = heightOf(card);
    const found = left.findIndex(
      (space, index) => height <= space && (fillsGaps || index === left.length - 1),
    );
    const place = found < 0 ? columns.push([]) - 1 : found;
    columns[place]?.push(card);
    left[place] = (left[place] ?? room) - height;
  }
  return columns;
}

/** How much of a card there is, how many columns stand side by side, and whether cards leave their turn for a gap. */
export interface WallLook {
  isLow: boolean;
  count: number;
  fillsGaps?: true;
}

/**
 * The looks of a wall, from what is read across the kitchen to what still can be: no order is hidden before
 * all have become lower, and closer. In more columns than `most`, nobody reads which table it is.
 */
export function wallLooks(count: number, most: number): WallLook[] {
  const closer = Math.max(count, Math.min(count + 1, most));
  return [
    { isLow: false, count },
    { isLow: true, count },
    { isLow: true, count: closer },
    { isLow: true, count: closer, fillsGaps: true },
  ];
}

/** The first look in which all cards have room, else the last. */
export function fittingWall<C>(
  cards: readonly C[],
  looks: readonly WallLook[],
  heightIn: (look: WallLook) => (card: C) => number,
  room: number,
): { look: WallLook; columns: C[][] } {
  const walls = looks.map((look) => ({
    look,
    columns: wallColumns(cards, heightIn(look), room, look.fillsGaps),
  }));
  const fitting = walls.find(({ look, columns }) => columns.length <= look.count) ?? walls.at(-1);
  return fitting ?? { look: { isLow: false, count: 1 }, columns: [[...cards]] };
}
