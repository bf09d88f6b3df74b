/** Cards fill a column downwards, then the next one to the right. One that is higher than the wall has a column to itself. */
export function wallColumns<C>(cards: readonly C[], heightOf: (card: C) => number, room: number): C[][] {
  const columns: C[][] = [];
  let left = 0;
  for (const card of cards) {
    const height = heightOf(card);
    const column = columns.at(-1);
    if (column && height <= left) column.push(card);
    else {
      columns.push([card]);
      left = room;
    }
    left -= height;
  }
  return columns;
}

/** How much of a card there is, and how many columns stand side by side. */
export interface WallLook {
  isLow: boolean;
  count: number;
}

/** From what is read across the kitchen to what still can be: no order is hidden before all have become lower. */
export const wallLooks = (count: number): WallLook[] => [
  { isLow: false, count },
  { isLow: true, count },
  { isLow: true, count: count + 1 },
];

/** The first look in which all cards have room, else the last. */
export function fittingWall<C>(
  cards: readonly C[],
  looks: readonly WallLook[],
  heightIn: (look: WallLook) => (card: C) => number,
  room: number,
): { look: WallLook; columns: C[][] } {
  const walls = looks.map((look) => ({ look, columns: wallColumns(cards, heightIn(look), room) }));
  const fitting = walls.find(({ look, columns }) => columns.length <= look.count) ?? walls.at(-1);
  return fitting ?? { look: { isLow: false, count: 1 }, columns: [[...cards]] };
}
