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
